import { useCallback, useEffect, useRef, useState } from 'react'
import { withValue } from '@/core/data/answer'
import { forgetCopiesBut } from '@/core/data/copies'
import { useLoad } from '@/core/data/use-load'
import { useToday } from '@/core/day/use-today'
import { inOrder } from '@/core/joins'
import { hasPath } from '@/core/paths'
import { useVisit } from '@/core/use-visit'
import { onAppState } from '@/platform/app-state'
import { loadMyCircles, type MyCircle } from '../my-circles'
import { useHabitTick } from '../use-habit-tick'
import { loadChatLines } from './chat-lines'
import { type ChatLines, inTabOrder, withMyTick } from './tab-rules'

const NONE: readonly string[] = []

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
  /** In which order they stood at the first tick. They keep it until they are come back to: no other comes under the next tap. */
  const [stood, setStood] = useState(NONE)
  useVisit(
    useCallback(() => {
      setStood(NONE)
      return onAppState((state) => state === 'active' && setStood(NONE))
    }, []),
  )

  const ticks = useHabitTick(uid, today, (habitId, done) =>
    load.change((now) =>
      withValue(now, (value) => value.map((one) => (one.habit?.id === habitId ? withMyTick(one, done) : one))),
    ),
  )

  const found = load.data?.state === 'ready' ? load.data : null
  const chats = found?.chats ?? null
  useEffect(() => {
    shownChats.current = chats
  }, [chats])
  // What the phone kept of an earlier day says nothing of today's ticks.
  const known = found?.value.map((circle) => {
    const { habit } = circle
    if (found.day !== today) return { ...circle, habit: null }
    return habit ? withMyTick(circle, ticks.isDone(habit.id, habit.mine, load.readBefore)) : circle
  })
  const circles = known && inOrder(inTabOrder(known, chats), stood, ({ id }) => id)
  const tick = ({ habit }: MyCircle) => {
    if (!habit) return
    if (circles && stood === NONE) setStood(circles.map(({ id }) => id))
    return ticks.tick(habit.id, !habit.mine)
  }
  const refresh = () => {
    setStood(NONE)
    return load.refresh()
  }
  return {
    load: { ...load, refresh },
    circles,
    chats,
    isMissing: load.data?.state === 'missing',
    tick,
    errorOf: ({ habit }: MyCircle) => habit && ticks.errorOf(habit.id),
  }
}
