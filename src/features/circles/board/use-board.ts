import { useState } from 'react'
import { within } from '@/core/cut-text'
import { useToday } from '@/core/day/use-today'
import { useUserId } from '@/core/session/session'
import { success, tap } from '@/ui/haptics'
import { useAction } from '@/ui/screen-kit'
import { awayToday } from '../away/away-rules'
import type { Circle } from '../page/circle-store'
import { useCircle } from '../page/use-circle'
import { board } from '../run-rules'
import { useCircleLoad } from '../use-circle-load'
import { useHabitTick } from '../use-habit-tick'
import { loadRuns } from './board-store'
import { loadMyNudges, nudgeMember } from './nudge-store'

const RUNS_OF = ['circle_habits', 'circle_members', 'circle_away'] as const

const withTick = ({ ticks }: Circle, userId: string, date: string, done: boolean): Pick<Circle, 'ticks'> => {
  const others = ticks.filter((tick) => tick.userId !== userId || tick.date !== date)
  return { ticks: done ? [...others, { userId, date }] : others }
}

/** The shared habit today: who did it, and what one can do about it. */
export function useBoard(circleId: string) {
  const uid = useUserId()
  const today = useToday()
  const { data, readBefore, show, reload } = useCircle(circleId)
  const circle = data?.circle ?? null
  const loaded = useCircleLoad(circleId, `runs:${today}`, () => loadRuns(circleId, today), RUNS_OF)
  const runs = loaded.data?.state === 'ready' ? loaded.data.value : null
  const away = awayToday(circle?.away ?? [], today)
  const memberIds = (circle?.members ?? []).map(({ id }) => id)
  const habitId = circle?.habit?.id ?? ''
  const showTick = (done: boolean) => show((now) => withTick(now, uid, today, done))
  const {
    tick,
    isDone: isShown,
    errorOf,
  } = useHabitTick(uid, today, (stored, done) => stored === habitId && showTick(done))
  const isTicked = circle?.ticks.some(({ userId, date }) => userId === uid && date === today) ?? false
  const isDone = isShown(habitId, isTicked, readBefore)
  const ticks = circle ? withTick(circle, uid, today, isDone).ticks : []
  const { rows, run } = board(memberIds, ticks, today, away, runs)
  const toggle = () => tick(habitId, !isDone, showTick)

  return {
    uid,
    circle,
    rows,
    run,
    runs: { loading: loaded.loading, failed: loaded.failed && !runs, reload: loaded.reload },
    isDone,
    toggle,
    error: errorOf(habitId),
    nudges: useNudges(circleId, uid, today, reload),
  }
}

/** Kind words to those who haven't done it yet. `onNews` hears that somebody is away, or has done it, after all. */
function useNudges(circleId: string, uid: string, today: string, onNews: () => void) {
  const mine = useCircleLoad(circleId, `nudges:${today}`, () => loadMyNudges(uid, today)).data
  const action = useAction()
  const [said, setSaid] = useState<string | null>(null)
  /** Who has had one, from whomever, by what the server said since. */
  const [served, setServed] = useState<ReadonlySet<string>>(new Set())

  const send = (memberId: string, name: string) => {
    tap()
    setSaid(null)
    return action.run(
      memberId,
      async () => {
        const answer = await nudgeMember(uid, circleId, memberId, today)
        if (!answer.ok) return answer
        const { outcome } = answer
        if (outcome === 'away' || outcome === 'done') onNews()
        else setServed((now) => new Set([...now, `${memberId} ${today}`]))
        if (outcome === 'sent') success()
        setSaid(WORDS[outcome](name))
        return answer
      },
      { feel: 'none' },
    )
  }
  const had = (memberId: string) =>
    mine?.state !== 'ready' || mine.value.has(memberId) || served.has(`${memberId} ${today}`)

  return { had, send, busy: action.busy, said, error: action.error }
}

const WORDS = {
  sent: (name: string) => `Sent to ${name}.`,
  already: (name: string) => `You already nudged ${name} today.`,
  had_one: (name: string) => `Someone already sent ${name} a kind word today.`,
  away: (name: string) => `${within(name)} is away right now.`,
  done: (name: string) => `${within(name)} has done it today.`,
}
