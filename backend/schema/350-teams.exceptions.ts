/*
 * Gives the reasons why strangers may list open team goals and call two procedures that change
 * nothing for them, and why the team's shared tables are left out of a person's copy.
 */
import type { Exceptions } from './exceptions.ts'

export default {
  open: {
    'open_visions(): answers': 'Open team goals are for everybody to find.',
    'visions_looking_for_members(): answers': 'Open team goals are for everybody to find.',
    'let_go_vision(uuid,text): answers': "It says that nothing changed, of somebody's goal just as of none.",
    'pick_vision_back_up(uuid): answers': "It says that nothing changed, of somebody's goal just as of none.",
  },
  notCopied: {
    team_activity_log: 'Written by the server about the other tables',
    team_removed: "The team's",
    team_task_assignees: "The team's",
    team_vision_invites: 'Names other people only',
  },
} satisfies Exceptions
