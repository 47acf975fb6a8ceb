import { useEffect, useRef, useState } from 'react'
import { oneAtATime } from '@/core/data/one-at-a-time'
import { useLoad } from '@/core/data/use-load'
import { useToday } from '@/core/day/use-today'
import { t } from '@/core/look/texts'
import { type Habit, localToday } from '@/features/growth/growth-store'
import { keepCount, writeCount } from '@/features/habits/kinds-store'
import { RULE_NOT_ITS, undoRuleTick } from '@/features/habits/rule-ticks'
import { clearToday, tickToday, writeDay } from '@/features/habits/ticks-store'
import { success, tap, warn } from '@/ui/haptics'
import { planMilestone, planMilestoneWords, sealMoment } from '@/ui/motion-kit'
import {
  countingOf,
  type DayStatus,
  dayStatus,
  type HabitsPage,
  inOrder,
  moved,
  planChange,
  ruleTickOn,
  withBack,
  withCount,
  withDay,
  withoutRuleTick,
} from './list-rules'
import { archiveHabit, hasDay, loadHabitsPage, NOTHING_LOADED, savePlaces } from './page-store'

const inTurn = oneAtATime()

/** What is shown ahead of its write. */
type Pending = Record<string, { date: string; status: DayStatus }>

/**
 * The habits screen's data and what can be done with it. A tick shows at once and lies over what was loaded until its
 * write is answered, so that no reload takes it back and a refused one leaves no trace.
 */
export function useHabitsPage(uid: string) {
  const today = useToday()
  const last = useRef(NOTHING_LOADED)
  const [pending, setPending] = useState<Pending>({})
  const [error, setError] = useState<string | null>(null)
  const busy = useRef(new Set<string>())
  const order = useRef<{ stored: Habit[]; wanted: Habit[] } | null>(null)

  const loadPage = async () => {
    const loaded = await loadHabitsPage(uid, last.current)
    last.current = loaded.last
    return loaded.page
  }
  const load = useLoad(uid ? `habits:${uid}` : null, loadPage, ['habit_logs'], 'habits')
  const { data, reload, change } = load
  const page =
    data && Object.entries(pending).reduce((shown, [id, { date, status }]) => withDay(shown, id, date, status), data)

  // A phone left open overnight: yesterday's ticks show as such at once, what rules tick today has to be asked for.
  const loadedOn = useRef(today)
  useEffect(() => {
    if (loadedOn.current === today) return
    loadedOn.current = today
    void reload()
  }, [today, reload])

  function refuse(sentence = t('habits.saveFailed')) {
    warn()
    setError(sentence)
  }

  /** Shows a habit's day, writes it, and answers whether that was saved. */
  async function writeShown(habitId: string, date: string, status: DayStatus, write: () => Promise<boolean>) {
    busy.current.add(habitId)
    setPending((now) => ({ ...now, [habitId]: { date, status } }))
    const saved = await write().catch(() => false)
    if (saved) change((now) => withDay(now, habitId, date, status))
    setPending((now) => Object.fromEntries(Object.entries(now).filter(([id]) => id !== habitId)))
    busy.current.delete(habitId)
    return saved
  }

  async function tick(shown: HabitsPage, habitId: string, date: string, status: DayStatus) {
    const plan = status === 'done' ? planChange(shown, habitId, date, status) : null
    const saved = await writeShown(habitId, date, status, () =>
      status === 'done' ? tickToday(uid, habitId, date) : clearToday(uid, habitId, date),
    )
    if (!saved) return refuse()
    setError(null)
    if (status === 'done') success()
    const milestone = plan && planMilestone(plan.before, plan.after)
    if (!milestone) return
    const { id, title } = plan.plan
    const words = planMilestoneWords(milestone, title)
    await sealMoment.show({ id: `plan:${id}:${milestone}`, value: milestone, unit: '%', ...words })
  }

  async function countUp(habitId: string, date: string, target: number) {
    let count = 0
    // From the newest page: quick presses all count.
    change((now) => {
      count = countingOf(now, date, habitId).count + 1
      return withCount(now, habitId, date, count)
    })
    writeCount(uid, habitId, date, count)
    if (count < target) return
    if (!(await writeShown(habitId, date, 'done', () => keepCount(uid, habitId, date, count)))) return refuse()
    success()
    setError(null)
  }

  async function takeBack(habitId: string, logId: string, ruleId: string, date: string) {
    busy.current.add(habitId)
    setError(null)
    const problem = await undoRuleTick(logId, ruleId, date)
    // Something else may have ticked the day meanwhile.
    const left = problem === null ? await hasDay(habitId, date) : true
    busy.current.delete(habitId)
    if (problem === RULE_NOT_ITS) {
      change((now) => withoutRuleTick(now, habitId))
      setError(problem)
    } else if (left === false) {
      change((now) => withDay(now, habitId, date, null))
    } else {
      refuse(problem ?? undefined)
      await reload()
    }
  }

  /** Stores the newest order; moves made meanwhile are stored together by the next run. */
  async function storeOrder() {
    const places = order.current
    if (!places) return
    const saved = await savePlaces(places.stored, places.wanted).catch(() => false)
    const newest = order.current?.wanted === places.wanted
    if (saved && !newest) {
      order.current = order.current && { ...order.current, stored: places.wanted }
      return
    }
    order.current = null
    change((now) => ({ ...now, habits: inOrder(now.habits, saved ? places.wanted : places.stored) }))
    if (saved) return
    refuse()
    await reload()
  }

  return {
    page,
    today,
    load: { ...load, data: page },
    error,
    change,

    /** A press on the ring: ticks, unticks, or counts one more. */
    async press(habitId: string) {
      const date = localToday()
      const habit = page?.habits.find(({ id }) => id === habitId)
      if (!page || !habit || busy.current.has(habitId)) return
      tap()
      const done = dayStatus(habit.logs, date) === 'done'
      const { kind, target } = countingOf(page, date, habitId)
      const rule = ruleTickOn(page, date, habitId)
      if (!done && kind === 'count') await countUp(habitId, date, target)
      else if (done && rule?.ruleId) await takeBack(habitId, rule.logId, rule.ruleId, date)
      else await tick(page, habitId, date, done ? null : 'done')
    },

    /** Marks today skipped, with words for it, or open again with none. Answers whether it was saved. */
    async skip(habitId: string, note: string | null, status: 'skipped' | null): Promise<boolean> {
      const date = localToday()
      if (busy.current.has(habitId)) return false
      const day = { habit_id: habitId, user_id: uid, date, status: 'skipped', note }
      const saved = await writeShown(habitId, date, status, () =>
        status ? writeDay(day) : clearToday(uid, habitId, date),
      )
      if (saved) setError(null)
      else warn()
      return saved
    },

    async archive(habitId: string) {
      const without = (now: HabitsPage) => ({ ...now, habits: now.habits.filter(({ id }) => id !== habitId) })
      let before: Habit[] = []
      tap()
      setError(null)
      change((now) => {
        before = now.habits
        return without(now)
      })
      if (await archiveHabit(habitId)) {
        // Once more, for a load that was answered before the write.
        change(without)
        return
      }
      change((now) => ({ ...now, habits: withBack(now.habits, before, habitId) }))
      refuse()
    },

    move(habitId: string, step: -1 | 1) {
      tap()
      setError(null)
      change((now) => {
        const from = now.habits.findIndex(({ id }) => id === habitId)
        const to = from + step
        if (from < 0 || to < 0 || to >= now.habits.length) return now
        const wanted = moved(now.habits, from, to)
        order.current = { stored: order.current?.stored ?? now.habits, wanted }
        void inTurn(storeOrder)
        return { ...now, habits: wanted }
      })
    },
  }
}
