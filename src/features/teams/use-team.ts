import { useCallback, useRef } from 'react'
import { changed } from '@/core/data/changed'
import { useLoad } from '@/core/data/use-load'
import { useUserId } from '@/core/session/session'
import { useVisit } from '@/core/use-visit'
import type { TeamTask } from './task-rules'
import { loadTeam } from './team-store'

export type ChangeTasks = (update: (tasks: TeamTask[]) => TeamTask[]) => void

/**
 * For an answer that comes when its page was left: the goal or task that is open by then loads again. Both follow who is in the
 * goal.
 */
export function useLateAnswer() {
  const isInView = useRef(false)
  useVisit(
    useCallback(() => {
      isInView.current = true
      return () => {
        isInView.current = false
      }
    }, []),
  )
  return () => {
    if (!isInView.current) changed('team_members')
  }
}

/**
 * A goal's page: the goal, its people and its board in one request. What the page writes to the board it shows by
 * `changeTasks`, without loading again; what was written elsewhere comes when the page is seen again.
 */
export function useTeam(visionId: string) {
  const uid = useUserId()
  const tellLate = useLateAnswer()
  const { data, change, ...load } = useLoad(
    uid && `team:${uid}:${visionId}`,
    () => loadTeam(visionId, uid),
    ['team_visions', 'team_members'],
    // An open goal is shown to everybody, and may be closed again.
    { name: `team:${visionId}`, keeps: (answer) => answer.state === 'ready' && !!answer.value?.myRole },
  )
  const changeTasks: ChangeTasks = (update) => {
    change((now) =>
      now.state === 'ready' && now.value ? { ...now, value: { ...now.value, tasks: update(now.value.tasks) } } : now,
    )
    tellLate()
  }
  return {
    ...load,
    /** Null: it isn't here, or not for this person. Undefined: not loaded. */
    team: data?.state === 'ready' ? data.value : undefined,
    /** The server has no team goals. */
    missing: data?.state === 'missing',
    changeTasks,
  }
}
