import type { Answer } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { isMissing, noteMissing } from '@/core/data/missing'
import { oneAtATime } from '@/core/data/one-at-a-time'
import { isoDay } from '@/core/days'
import { showDialog } from '@/platform/dialog'
import { store } from '@/platform/store'
import { toast } from '@/ui/motion/toast'
import { onceStill } from '@/ui/once-still'
import { awayFrom, setDoneByLog, tickedOf } from './circle-today'
import { type HabitSource, habitsToTick, SOURCE_WORDS, tickedLine } from './habit-rules'

// A walk, a workout, reading or a page logged anywhere in the app ticks the circle habits that it counts for.

export type CircleTick = { habitId: string; circleId: string; circleName: string; date: string }

// Whether a circle may be ticked by a log. Asked once a circle and kept on the phone. ------------------------------

const answersKey = (uid: string) => `wendlow:circle-autotick:${uid}`

/** Throws when the phone can't read them: nothing may be written over them then. */
async function readAnswers(uid: string): Promise<Record<string, unknown>> {
  const text = await store.get(answersKey(uid))
  try {
    const kept = JSON.parse(text ?? '{}')
    return kept && typeof kept === 'object' && !Array.isArray(kept) ? kept : {}
  } catch {
    return {}
  }
}

/** Null when the person was never asked or closed the question. */
export async function loadAutoTick(uid: string, circleId: string): Promise<boolean | null> {
  const answer = (await readAnswers(uid))[circleId]
  return typeof answer === 'boolean' ? answer : null
}

const inTurn = oneAtATime()

export const setAutoTick = (uid: string, circleId: string, on: boolean): Promise<boolean> =>
  inTurn(async () => {
    await store.set(answersKey(uid), JSON.stringify({ ...(await readAnswers(uid)), [circleId]: on }))
    return true
  }).catch(() => false)

/** Not while somebody goes on logging: a tap that was meant for that would answer it. */
const ask = async (circleName: string, source: HabitSource) => {
  await new Promise<void>((done) => void onceStill(done))
  const circle = circleName || 'this circle'
  return new Promise<boolean | null>((answer) =>
    showDialog({
      title: `Tick ${circle} when you log?`,
      message: `When you log ${SOURCE_WORDS[source]}, Wendlow ticks your habit in ${circle} for you, with Undo. You can change this on the circle's page.`,
      buttons: [
        { text: 'Not now', style: 'cancel', onPress: () => answer(false) },
        { text: 'Yes', onPress: () => answer(true) },
      ],
      onDismiss: () => answer(null),
    }),
  )
}

const asking = new Map<string, ReturnType<typeof ask>>()

async function mayTick(uid: string, circleId: string, circleName: string, source: HabitSource): Promise<boolean> {
  const known = await loadAutoTick(uid, circleId)
  if (known !== null) return known
  // What is logged until it is answered has the same answer.
  const asked = asking.get(circleId) ?? ask(circleName, source).finally(() => asking.delete(circleId))
  asking.set(circleId, asked)
  const answer = await asked
  if (answer !== null) await setAutoTick(uid, circleId, answer)
  return answer === true
}

// Ticking ----------------------------------------------------------------------------------------------------------

type HabitRow = { id: string; circle_id: string; source: string }

/** Ticks what a log of today counts for. Asks first in circles that never said; any failure ticks nothing. */
export async function tickFromLog(uid: string, source: HabitSource, date = isoDay(new Date())): Promise<CircleTick[]> {
  if (!uid || date !== isoDay(new Date())) return []
  try {
    const { data, error } = await backend
      .from('circle_habits')
      .select('id, circle_id, source')
      .eq('source', source)
      .is('archived_at', null)
    if (isMissing(error)) noteMissing('circle habit sources')
    if (error) return []
    const habits = (data as HabitRow[]).map((row) => ({ id: row.id, circleId: row.circle_id, source: row.source }))
    if (habits.length === 0) return []

    const circleIds = [...new Set(habits.map(({ circleId }) => circleId))]
    const habitIds = habits.map(({ id }) => id)
    const [ticked, away, circles] = await Promise.all([
      tickedOf(uid, habitIds, date),
      awayFrom(uid, circleIds, date),
      backend.from('circles').select('id, name').in('id', circleIds),
    ])
    if (!ticked || !away || circles.error) return []
    const names = new Map<string, string>(circles.data.map((row: { id: string; name: string }) => [row.id, row.name]))

    const wanted: CircleTick[] = []
    for (const { id, circleId } of habitsToTick(habits, source, ticked, away)) {
      const circleName = names.get(circleId)
      if (circleName === undefined || !(await mayTick(uid, circleId, circleName, source))) continue
      wanted.push({ habitId: id, circleId, circleName, date })
    }
    const done = await Promise.all(wanted.map((tick) => setDoneByLog(tick.habitId, uid, date, true)))
    return wanted.filter((_, at) => done[at]?.ok)
  } catch {
    return []
  }
}

/** Rejects when one of them stays ticked. */
export async function untickAll(uid: string, ticks: CircleTick[]): Promise<void> {
  const undone = await Promise.all(ticks.map(({ habitId, date }) => setDoneByLog(habitId, uid, date, false)))
  if (undone.some(({ ok }) => !ok)) throw new Error('untick failed')
}

/** Says which circles were ticked, with Undo. The prefix says what else was done, like "Saved.". */
export function tellTicked(uid: string, ticks: CircleTick[], prefix?: string) {
  const line = tickedLine(ticks.map(({ circleName }) => circleName))
  if (line) toast.show({ text: prefix ? `${prefix} ${line}` : line, undo: () => untickAll(uid, ticks) })
}

export async function tickAndTell(
  uid: string,
  source: HabitSource,
  date?: string,
  prefix?: string,
): Promise<CircleTick[]> {
  const ticks = await tickFromLog(uid, source, date)
  tellTicked(uid, ticks, prefix)
  return ticks
}

type Log = { text: string; undo: () => Promise<Answer<unknown>> }

/** Says what was logged and ticks what that counts for. Both stand in one note, and its "Undo" takes back both. */
export async function tellAndTick(uid: string, { text, undo }: Log, source: HabitSource, date?: string): Promise<void> {
  let undone: ReturnType<Log['undo']> | null = null
  const takeBack = () => {
    undone = undo()
    return undone
  }
  toast.show({ text, undo: takeBack })
  const ticks = await tickFromLog(uid, source, date)
  const line = tickedLine(ticks.map(({ circleName }) => circleName))
  if (!line) return
  const untick = () => untickAll(uid, ticks)
  if (((await undone) as Answer<unknown> | null)?.state === 'ready') {
    await untick().catch(() => tellTicked(uid, ticks))
    return
  }
  // On a slow line that note has gone by now, or a newer one has taken its place.
  if (!toast.offers(takeBack)) return tellTicked(uid, ticks)
  const takeAllBack = async () => {
    const gone = await undo()
    if (gone.state === 'ready') await untick()
    return gone
  }
  toast.show({ text: `${text} ${line}`, undo: takeAllBack })
}
