import { mapAnswer } from '@/core/data/answer'
import { useLoad } from '@/core/data/use-load'
import { useToday } from '@/core/day/use-today'
import { loadTeamDays } from '../activity-store'
import { stripStart } from './goal-rules'

/** What a goal's last weeks were like, and who is here today. The phone's copy may be of an earlier day. */
export function useTeamDays(visionId: string, uid: string) {
  const today = useToday()
  const load = useLoad(
    uid && `team-days:${uid}:${visionId}:${today}`,
    async () => mapAnswer(await loadTeamDays(visionId, stripStart(today)), (value) => ({ ...value, day: today })),
    ['team_tasks', 'team_task_assignees', 'team_task_comments', 'team_check_ins', 'team_members'],
    `team-days:${visionId}`,
  )
  const days = load.data?.state === 'ready' ? load.data.value : null
  return { ...load, counts: days?.counts ?? null, here: days?.day === today ? days.here : [] }
}

export type TeamDaysLoad = ReturnType<typeof useTeamDays>
