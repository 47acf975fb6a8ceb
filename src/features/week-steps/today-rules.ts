import { mondayOf, weekdayOf } from '@/core/days'
import { sortSteps, type WeekStep } from './step-rules'

/** One thing that today's step could be. */
export type TodayStepPick = {
  /** "week:<step>", "plan_task:<task>" or "vision_task:<task>". */
  key: string
  kind: 'week' | 'plan_task' | 'vision_task'
  id: string
  text: string
  done: boolean
  doneSmall: boolean
  planId: string | null
  visionId: string | null
  teamTaskId: string | null
  /** The step's Monday. */
  weekStart: string | null
}

export type TodayCandidates = { open: TodayStepPick[]; done: TodayStepPick[] }

/** What the person did with today's step, on one day. */
export type TodayMemory = {
  date: string
  /** The keys that were put off, each once. */
  skipped: string[]
  done: DonePick | null
}
export type DonePick = Pick<TodayStepPick, 'key' | 'text' | 'planId' | 'visionId'> & {
  /** What a team's task was before: taken back, it is that again. */
  status?: string
}

export const freshMemory = (date: string): TodayMemory => ({ date, skipped: [], done: null })

export type TodayTask = { id: string; planId: string; text: string; done: boolean }
/** A team task that is the person's to do. */
export type DueTask = { id: string; visionId: string; text: string; dueDate: string | null }

const NOTHING = { done: false, doneSmall: false, planId: null, visionId: null, teamTaskId: null, weekStart: null }

const ofStep = (step: WeekStep): TodayStepPick => ({
  key: `week:${step.id}`,
  kind: 'week',
  id: step.id,
  text: step.body,
  done: step.doneOn !== null,
  doneSmall: step.doneSmall,
  planId: step.planId,
  visionId: step.visionId,
  teamTaskId: step.teamTaskId,
  weekStart: step.weekStart,
})
const ofPlanTask = ({ id, planId, text, done }: TodayTask): TodayStepPick => ({
  ...NOTHING,
  key: `plan_task:${id}`,
  kind: 'plan_task',
  id,
  text,
  done,
  planId,
})
const ofTeamTask = (id: string, visionId: string | null, text: string, done = false): TodayStepPick => ({
  ...NOTHING,
  key: `vision_task:${id}`,
  kind: 'vision_task',
  id,
  text,
  done,
  visionId,
  teamTaskId: id,
})

type Material = {
  today: string
  /** Of any weeks: today's count. */
  steps: readonly WeekStep[]
  planTasks?: readonly TodayTask[]
  visionTasks?: readonly DueTask[]
}

/** This week's steps first, those of today before any day's and earlier ones; then the plans' and the teams' tasks. */
export function todaysCandidates({ today, steps, planTasks = [], visionTasks = [] }: Material): TodayCandidates {
  const week = sortSteps(steps.filter(({ weekStart, letGoOn }) => weekStart === mondayOf(today) && !letGoOn))
  const undone = week.filter(({ doneOn }) => !doneOn)
  const carried = new Set(week.map(({ teamTaskId }) => teamTaskId))
  return {
    open: [
      ...undone.filter(({ plannedDay }) => plannedDay === today).map(ofStep),
      ...undone.filter(({ plannedDay }) => plannedDay === null).map(ofStep),
      ...undone.filter(({ plannedDay }) => plannedDay !== null && plannedDay < today).map(ofStep),
      ...planTasks.filter(({ done }) => !done).map(ofPlanTask),
      ...visionTasks
        .filter(({ id, dueDate }) => dueDate === today && !carried.has(id))
        .map(({ id, visionId, text }) => ofTeamTask(id, visionId, text)),
    ],
    done: [
      ...week.filter(({ doneOn }) => doneOn === today).map(ofStep),
      ...planTasks.filter(({ done }) => done).map(ofPlanTask),
    ],
  }
}

const TEAM_TASK = 'vision_task:'

/**
 * Today's step, and how many others could take its place. One that is done stays for the rest of the day. `offset` counts on
 * through the open ones, round and round.
 */
export function pickToday(
  { open, done }: TodayCandidates,
  memory: TodayMemory,
  offset = 0,
): { pick: TodayStepPick | null; more: number } {
  const last = memory.done
  if (last && !open.some(({ key }) => key === last.key)) {
    const known = done.find(({ key }) => key === last.key)
    if (known) return { pick: known, more: 0 }
    // A team's task has left the person's list once it is done.
    if (last.key.startsWith(TEAM_TASK)) {
      return { pick: ofTeamTask(last.key.slice(TEAM_TASK.length), last.visionId, last.text, true), more: 0 }
    }
  }
  const step = done.find(({ kind }) => kind === 'week')
  if (step) return { pick: step, more: 0 }
  const left = open.filter(({ key }) => !memory.skipped.includes(key))
  const at = Math.trunc(offset) % left.length
  return { pick: left.at(at) ?? null, more: Math.max(0, left.length - 1) }
}

/** Early in a week without a single step, while nothing else waits either. */
export const showsNewWeekLine = (
  today: string,
  stepsThisWeek: number,
  hasOpen: boolean,
  hasRunning: boolean,
): boolean => [1, 2].includes(weekdayOf(today)) && stepsThisWeek === 0 && !hasOpen && hasRunning
