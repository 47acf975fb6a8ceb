import { within } from '@/core/cut-text'
import { oneAtATime } from '@/core/data/one-at-a-time'
import { quietRequest } from '@/features/notifications/quiet-filter'
import {
  cancelNotice,
  dismissNotice,
  layNotice,
  noticePermission,
  setChannel,
  setNoticeButtons,
} from '@/platform/notifications'
import { store } from '@/platform/store'

/** The notifications of routines that aren't the daily reminders: the step that waits, and the end of a step's time. */

export const ROUTINE_CATEGORY = 'wendlow-routine'
const RUNNING_ID = 'wendlow-routine-running'
const RUNNING_CHANNEL = 'routine-running'
const TIMER_ID = 'wendlow-routine-timer'
const RUNNING_KEY = 'wendlow:routine:running-note'
/** Too short a time to lay anything for. */
const LEAST_MS = 1000

const ignore = () => {}

export type RoutineReminderData = { kind: 'routine'; routineId: string; url: string }

/** Carried by every notification about a routine: a tap opens its run. */
export const reminderData = (routineId: string): RoutineReminderData => ({
  kind: 'routine',
  routineId,
  url: `/routine-run?id=${routineId}`,
})

/** Does something once a run of the app; after a failure the next call tries again. */
function once(step: () => Promise<void>): () => Promise<boolean> {
  let done: Promise<boolean> | undefined
  return () => {
    done ??= step().then(
      () => true,
      () => {
        done = undefined
        return false
      },
    )
    return done
  }
}

/** Whether reminders may carry the button "Start", which opens the run as a tap does. */
export const ensureRoutineButtons = once(() =>
  setNoticeButtons(ROUTINE_CATEGORY, [{ identifier: 'start', title: 'Start', opensApp: true }]),
)

const ensureRunningChannel = once(() =>
  setChannel(RUNNING_CHANNEL, {
    name: 'Routine in progress',
    description: 'The step you are on, while a routine is open.',
    importance: 'low',
    isPrivate: true,
    silent: true,
  }),
)

/** Whether the person wants to see their step while they are in another app. */
export const runningNoteOn = async (): Promise<boolean> => (await store.get(RUNNING_KEY).catch(() => null)) === '1'

/** False when the choice couldn't be kept. */
export async function setRunningNoteOn(on: boolean): Promise<boolean> {
  try {
    if (on) await store.set(RUNNING_KEY, '1')
    else await store.remove(RUNNING_KEY)
  } catch {
    return false
  }
  if (!on) await clearRunning()
  return true
}

export type RunningNote = { routineId: string; title: string; body: string }

/** What shows and hides a note must not overtake itself when somebody switches apps quickly. */
const noteInTurn = oneAtATime()

export const showRunning = ({ routineId, title, body }: RunningNote): Promise<void> =>
  noteInTurn(async () => {
    if (!(await runningNoteOn()) || !(await noticePermission()).granted || !(await ensureRunningChannel())) return
    const content = { title, body, data: reminderData(routineId), sticky: false }
    const trigger = { channelId: RUNNING_CHANNEL }
    await layNotice(await quietRequest({ identifier: RUNNING_ID, content, trigger }))
  }).catch(ignore)

export const clearRunning = (): Promise<void> => noteInTurn(() => takeAway(RUNNING_ID))

async function takeAway(id: string) {
  await cancelNotice(id).catch(ignore)
  await dismissNotice(id).catch(ignore)
}

const timerInTurn = oneAtATime()

export function timerDoneBody(stepTitle: string): string {
  const title = stepTitle.trim()
  return title ? `${within(title)} timer is done` : 'Your timer is done'
}

type StepTimer = { routineId: string; routineName: string; stepTitle: string; endsAt: number }

/** Says at `endsAt` that a step's time is up, in place of what was laid before. Answers whether it is laid. */
export const scheduleStepTimer = ({ routineId, routineName, stepTitle, endsAt }: StepTimer): Promise<boolean> =>
  timerInTurn(async () => {
    await takeAway(TIMER_ID)
    if (!(endsAt - Date.now() > LEAST_MS) || !(await noticePermission()).granted) return false
    const content = {
      title: routineName.trim() || 'Your routine',
      body: timerDoneBody(stepTitle),
      data: reminderData(routineId),
    }
    const request = { identifier: TIMER_ID, content, trigger: { date: new Date(endsAt) } }
    return Boolean(await layNotice(await quietRequest(request)))
  }).catch(() => false)

export const cancelStepTimer = (): Promise<void> => timerInTurn(() => takeAway(TIMER_ID))
