import { within } from '@/core/cut-text'
import type { MomentWords } from '@/ui/motion/milestones'

export type TeamActivity = {
  id: string
  userId: string | null
  action: string
  /** The task, or of somebody who left, the person. */
  targetId: string | null
  metadata: Record<string, unknown>
  createdAt: string
}

/** A piece of a sentence. Names and titles are strong. */
export type ActivityPiece = { text: string; strong: boolean }

const strong = (text: string): ActivityPiece => ({ text: within(text), strong: true })
const plain = (text: string): ActivityPiece => ({ text, strong: false })

const MOVED = new Map<string, [before: string, after?: string]>([
  ['in_progress', [' started ']],
  ['blocked', [' marked ', ' as blocked']],
  ['not_started', [' moved ', ' back to To do']],
])

/** What happened, as a sentence for whoever looks. */
export function activityPieces(
  { action, userId, targetId, metadata }: TeamActivity,
  nameOf: (id: string) => string | undefined,
  uid: string,
): ActivityPiece[] {
  const word = (key: string) => (typeof metadata[key] === 'string' ? metadata[key].trim() : '')
  const actor = strong(userId === uid ? 'You' : (userId && nameOf(userId)) || 'Someone')
  const title = strong(word('title') || 'a task')
  const did = (before: string, after?: string) => [actor, plain(before), title, ...(after ? [plain(after)] : [])]

  switch (action) {
    case 'task_created':
      return did(' added ')
    case 'task_completed':
      return did(' finished ')
    case 'task_commented':
      return did(' commented on ')
    case 'task_status_changed': {
      const [before, after] = MOVED.get(word('to')) ?? [' moved ']
      return did(before, after)
    }
    case 'task_assigned': {
      const to = word('assignee_id')
      if (!to || to === userId) return did(' took ')
      return [...did(' gave ', ' to '), strong(to === uid ? 'you' : nameOf(to) || 'someone')]
    }
    case 'member_joined':
      return [actor, plain(' joined the team goal')]
    case 'member_left':
      if (metadata.removed !== true) return [actor, plain(' left the team goal')]
      if (targetId === uid) return [strong('You'), plain(' are no longer in this team goal')]
      return [
        strong((targetId && nameOf(targetId)) || word('name') || 'Someone'),
        plain(' is no longer in this team goal'),
      ]
    case 'check_in_posted':
      return [actor, plain(" posted this week's note")]
    case 'milestone_hit':
      return [plain('The team goal reached '), strong(word('title') || 'a milestone')]
    case 'vision_edited':
      return [actor, plain(' updated the team goal')]
    default:
      return [actor, plain(' made a change')]
  }
}

export const piecesText = (pieces: readonly ActivityPiece[]): string => pieces.map(({ text }) => text).join('')

/** For the card that celebrates a quarter: `planMilestone` tells which was passed. */
export function milestoneWords(milestone: number, goal: string): MomentWords {
  const name = goal.trim() || 'This team goal'
  switch (milestone) {
    case 25:
      return { title: 'A quarter of the way', sub: `${within(name)} is a quarter done, together.` }
    case 50:
      return { title: 'Halfway there', sub: `${within(name)} is half done. The second half starts now.` }
    case 75:
      return { title: 'Three quarters done', sub: `${within(name)} is nearly there.` }
    default:
      return { title: 'Every part is done', sub: `${within(name)} reached 100 percent together.` }
  }
}

/** Goals in which a task was finished away from their page, until they are opened again. */
const finished = new Set<string>()

export function noteCompletion(visionId: string) {
  if (visionId) finished.add(visionId)
}

export const takeCompletion = (visionId: string): boolean => finished.delete(visionId)
