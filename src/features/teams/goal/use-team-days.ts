import { useLoad } from '@/core/data/use-load'
import { useToday } from '@/core/day/use-today'
import { loadTeamDays } from '../activity-store'
import { stripStart } from './goal-rules'

/** What a goal's last weeks were like, and who is here today. */
export function useTeamDays(visionId: string, uid: string) {
  const today = useToday()
  return useLoad(
    uid && `team-days:${uid}:${visionId}:${today}`,
    () => loadTeamDays(visionId, stripStart(today)),
    ['team_tasks', 'team_task_assignees', 'team_task_comments', 'team_check_ins', 'team_members'],
    `team-days:${visionId} ${today}`,
  )
}

export type TeamDaysLoad = ReturnType<typeof useTeamDays>
