import { useSyncExternalStore } from 'react'
import { noteSent } from '@/core/data/just-sent'
import type { OutboxItem } from '@/core/data/outbox'
import { useOutbox } from '@/core/data/use-outbox'
import { timeZone } from '@/core/days'
import { uuidv4 } from '@/core/ids'
import type { FinishedWorkout } from './save-workout'

/** By person, the workout that goes straight to the server. Its sets arrive last, and it is listed whole meanwhile. */
const underWay = new Map<string, OutboxItem<FinishedWorkout>>()
const listeners = new Set<() => void>()
const tell = () => {
  for (const listener of listeners) listener()
}
function subscribe(listener: () => void) {
  listeners.add(listener)
  return () => void listeners.delete(listener)
}

/** Answers what ends it, with whether all of it is stored. */
export function beginSaving(uid: string, workout: FinishedWorkout): (done: boolean) => void {
  const item = {
    id: uuidv4(),
    kind: 'finished_workout',
    key: workout.sessionId,
    queuedAt: new Date().toISOString(),
    tries: 0,
    held: false,
    isQuiet: true as const,
    // Its row doesn't tell a time either.
    data: { ...workout, times: { started_at: null, ended_at: null, timezone: timeZone() } },
  }
  underWay.set(uid, item)
  tell()
  return (done) => {
    if (done) noteSent(uid, item)
    underWay.delete(uid)
    tell()
  }
}

/** What waits on this phone, and the workout that is being saved. */
export function useUnsent(uid: string): OutboxItem[] {
  const { items } = useOutbox(uid)
  const now = () => underWay.get(uid)
  const saving = useSyncExternalStore(subscribe, now, now)
  return saving && !items.some(({ key }) => key === saving.key) ? [...items, saving] : items
}
