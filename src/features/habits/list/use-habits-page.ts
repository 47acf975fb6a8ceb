import { useEffect, useRef } from 'react'
import { oneAtATime } from '@/core/data/one-at-a-time'
import { useLoad } from '@/core/data/use-load'
import { useToday } from '@/core/day/use-today'
import { t } from '@/core/look/texts'
import { type Habit, localToday } from '@/features/habit-rows/habits-store'
import { keepCount, writeCount } from '@/features/habits/kinds-store'
import { loadHabitTime, setHabitTime } from '@/features/habits/reminders'
import { untick } from '@/features/habits/rule-ticks'
import { clearDay, writeDay } from '@/features/habits/ticks-store'
import { useTicks } from '@/features/habits/use-ticks'
import { tap, warn } from '@/ui/haptics'
import { planMilestone, planMilestoneWords, sealMoment, toast } from '@/ui/motion-kit'
import {
  countingOf,
  dayStatus,
  type HabitsPage,
  inOrder,
  moved,
  planChange,
  ruleTickOn,
  withBack,
  withCount,
  withDay,
} from './list-rules'
import { loadHabitsPage, savePlaces, setArchived, withCountsHere } from './page-store'

const NOT_COUNTED = "That didn't save on this phone. Try again."

const inTurn = oneAtATime()

/**
 * The habits screen's data and what can be done with it. A tick shows at once and lies over what was loaded until its
 * write is answered, so that no reload takes it back and a refused one leaves no trace.
 */
export function useHabitsPage(uid: string) {
  const today = useToday()
  const shown = useRef<HabitsPage | null>(null)
  const order = useRef<{ stored: Habit[]; wanted: Habit[] } | null>(null)

  const loadPage = async () => {
    const page = await loadHabitsPage(uid, () => shown.current)
    // The server knows only some of the moves that are being stored.
    return order.current ? { ...page, habits: inOrder(page.habits, order.current.wanted) } : page
  }
  const load = useLoad(uid ? `habits:${uid}` : null, loadPage, ['habits', 'habit_logs'], {
    name: 'habits',
    overlaid: (copy) => withCountsHere(uid, copy),
  })
  const { data, reload, change } = load
  useEffect(() => {
    shown.current = data
  }, [data])

  // A phone left open overnight: yesterday's ticks show as such at once, what rules tick today has to be asked for.
  const loadedOn = useRef(today)
  useEffect(() => {
    if (loadedOn.current === today) return
    loadedOn.current = today
    void reload()
  }, [today, reload])

  const ticks = useTicks(uid, {
    failed: t('habits.saveFailed'),
    written: (habitId, date, status) => change((now) => withDay(now, habitId, date, status)),
  })
  const page =
    data &&
    ticks
      .pressed(data.habits, today, load.readBefore)
      .reduce((shown, { habitId, day, status }) => withDay(shown, habitId, day, status), data)

  const refuse = () => {
    warn()
    toast.show({ text: t('habits.saveFailed') })
  }

  /** Marks a day skipped, with words for it, or open again with none. Answers whether it was saved. */
  function skip(habitId: string, date: string, note: string | null, status: 'skipped' | null): Promise<boolean> {
    const wasSkipped = dayStatus(page?.habits.find(({ id }) => id === habitId)?.logs ?? [], date) === 'skipped'
    // Skipped once more without words, it keeps those that it has.
    const words = wasSkipped && note === null ? {} : { note }
    const day = { habit_id: habitId, user_id: uid, date, status: 'skipped', ...words }
    return ticks.set(habitId, date, status, () => (status ? writeDay(day) : clearDay(uid, habitId, date)))
  }

  async function tick(shown: HabitsPage, habitId: string, date: string, wasSkipped: boolean) {
    const plan = planChange(shown, habitId, date, 'done')
    const saved = await ticks.tick(habitId, date, wasSkipped)
    const milestone = saved && plan && planMilestone(plan.before, plan.after)
    if (!milestone) return saved
    const { id, title } = plan.plan
    const words = planMilestoneWords(milestone, title)
    void sealMoment.show({ id: `plan:${id}:${milestone}`, value: milestone, unit: '%', ...words })
    return saved
  }

  /** The ring goes back where the phone couldn't keep the count. */
  async function keepCounted(habitId: string, date: string, count: number) {
    if (await writeCount(uid, habitId, date, count)) return
    change((now) => withCount(now, habitId, date, Math.max(0, countingOf(now, date, habitId).count - 1)))
    warn()
    toast.show({ text: NOT_COUNTED })
  }

  function countUp(habitId: string, date: string, target: number, wasSkipped: boolean) {
    let count = 0
    // From the newest page: quick presses all count.
    change((now) => {
      count = countingOf(now, date, habitId).count + 1
      return withCount(now, habitId, date, count)
    })
    // Answers nothing before the last one, so that the next press counts at once.
    if (count < target) return void keepCounted(habitId, date, count)
    return ticks
      .tick(habitId, date, wasSkipped, () => keepCount(uid, habitId, date, count))
      .then((saved) => {
        // The last one is still to be counted.
        if (!saved) change((now) => withCount(now, habitId, date, target - 1))
        return saved
      })
  }

  /** Stores the newest order; moves made meanwhile are stored together by the next run. */
  async function storeOrder() {
    const places = order.current
    if (!places) return
    const saved = (await savePlaces(places.stored, places.wanted)).state === 'ready'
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
    errorOf: ticks.errorOf,
    change,

    /** A press on the ring: ticks, unticks, or counts one more. */
    press(habitId: string) {
      const date = localToday()
      const habit = page?.habits.find(({ id }) => id === habitId)
      if (!page || !habit) return
      const status = dayStatus(habit.logs, date)
      const { kind, target } = countingOf(page, date, habitId)
      if (status === 'done') {
        return ticks.set(habitId, date, null, () => untick(uid, habitId, date, ruleTickOn(page, date, habitId)))
      }
      const wasSkipped = status === 'skipped'
      return kind === 'count' ? countUp(habitId, date, target, wasSkipped) : tick(page, habitId, date, wasSkipped)
    },

    skip,

    async archive(habitId: string) {
      const before = page?.habits ?? []
      const without = (now: HabitsPage) => ({ ...now, habits: now.habits.filter(({ id }) => id !== habitId) })
      const withIt = (now: HabitsPage) => ({ ...now, habits: withBack(now.habits, before, habitId) })
      tap()
      change(without)
      // A habit's reminder is forgotten with it.
      const time = await loadHabitTime(habitId)
      if ((await setArchived(habitId, true)).state !== 'ready') {
        change(withIt)
        refuse()
        return
      }
      // Once more, for a load that was answered before the write.
      change(without)
      const undo = async () => {
        const undone = await setArchived(habitId, false)
        if (undone.state !== 'ready') return undone
        change(withIt)
        if (time) await setHabitTime(uid, habitId, time)
        return undone
      }
      const { name = '' } = before.find(({ id }) => id === habitId) ?? {}
      toast.show({ text: t('habits.archived', { name }), undo })
    },

    move(habitId: string, step: -1 | 1) {
      tap()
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
