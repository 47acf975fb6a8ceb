import { useCallback, useEffect, useRef, useState } from 'react'
import { withValue } from '@/core/data/answer'
import { forgetCopiesBut } from '@/core/data/copies'
import { useLoad } from '@/core/data/use-load'
import { useToday } from '@/core/day/use-today'
import { hasPath } from '@/core/paths'
import { useVisit } from '@/core/use-visit'
import { loadMyCircles, type MyCircle } from '../my-circles'
import { useHabitTick } from '../use-habit-tick'
import { loadChatLines } from './chat-lines'
import { type ChatLines, inTabOrder, withMyTick } from './tab-rules'

const NONE: ReadonlySet<string> = new Set()

/** What was said in their chats, and can't be read now, stays as it is shown by then. */
async function loadTab(uid: string, day: string, shown: () => ChatLines) {
  const [circles, chats] = await Promise.all([loadMyCircles(day), hasPath('/chat/x') ? loadChatLines(uid) : null])
  if (circles.state === 'ready') {
    const ids = circles.value.map(({ id }) => id)
    void forgetCopiesBut(uid, 'circle', ids)
  }
  return { ...circles, day, chats: chats ?? shown() }
}

/** The person's circles with today in them, and the tick of their habits. */
export function useCirclesTab(uid: string) {
  const today = useToday()
  const shownChats = useRef<ChatLines>(null)
  const load = useLoad(
    uid ? `circles:${uid}:${today}` : null,
    () => loadTab(uid, today, () => shownChats.current),
    [
      'circles',
      'circle_members',
      'circle_habits',
      'circle_habit_checkins',
      'circle_away',
      'circle_messages',
      'circle_channel_reads',
      'circle_mutes',
    ],
    'circles',
  )
  const [tickedHere, setTickedHere] = useState(NONE)
  useVisit(useCallback(() => setTickedHere(NONE), []))

  const ticks = useHabitTick(uid, today, (habitId, done) =>
    load.change((now) =>
      withValue(now, (value) => value.map((one) => (one.habit?.id === habitId ? withMyTick(one, done) : one))),
    ),
  )
  const tick = ({ id, habit }: MyCircle) => {
    if (!habit) return
    setTickedHere((ids) => new Set([...ids, id]))
    return ticks.tick(habit.id, !habit.mine)
  }

  const found = load.data?.state === 'ready' ? load.data : null
  const chats = found?.chats ?? null
  useEffect(() => {
    shownChats.current = chats
  }, [chats])
  // What the phone kept of an earlier day says nothing of today's ticks.
  const circles = found?.value.map((circle) => {
    const { habit } = circle
    if (found.day !== today) return { ...circle, habit: null }
    return habit ? withMyTick(circle, ticks.isDone(habit.id, habit.mine, load.readBefore)) : circle
  })
  const refresh = () => {
    setTickedHere(NONE)
    return load.refresh()
  }
  return {
    load: { ...load, refresh },
    circles: circles && inTabOrder(circles, chats, tickedHere),
    chats,
    isMissing: load.data?.state === 'missing',
    tick,
    errorOf: ({ habit }: MyCircle) => habit && ticks.errorOf(habit.id),
  }
}
