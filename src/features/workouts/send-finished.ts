import { noteSent } from '@/core/data/just-sent'
import type { OutboxItem, OutboxSender } from '@/core/data/outbox'
import { addOnce } from '@/core/data/writes'
import { tellMeasured } from '@/core/day/measured'
import { keptSession } from '@/core/session/kept-session'
import { tickAndTell } from '@/features/circles/habit-ticks'
import { toast } from '@/ui/motion/toast'
import { type FinishedWorkout, saveWorkout, timesOf } from './log/save-workout'
import { bringBack } from './log/workout-log'
import type { WalkRow } from './walks/live-walk'

export const sendWalk: OutboxSender = async (uid, item: OutboxItem<WalkRow>) => {
  const { data } = item
  const saved = await addOnce('activity_sessions', data, { isOurs: true })
  if (saved.state !== 'ready') return notSent(saved.state === 'failed' && saved.why === 'offline')
  noteSent(uid, item)
  tick(uid, 'walk', data.local_date)
  return { status: 'sent' }
}

/** A server that has trouble of its own is asked so often before the workout goes back to its person. */
const MOST_TRIES = 5

type Queued = FinishedWorkout & { refused?: boolean }

export const sendWorkout: OutboxSender = async (uid, item: OutboxItem<Queued>) => {
  const { data, tries, queuedAt } = item
  let rest = data
  if (!data.refused) {
    const { done, offline, failed, sent, savedKeys } = await saveWorkout(
      uid,
      data,
      data.times ?? timesOf(data.ended, queuedAt),
    )
    if (done) {
      noteSent(uid, item)
      tick(uid, 'workout', data.ended.day)
      return { status: 'sent' }
    }
    if (offline) return notSent(true)
    rest = { ...data, sent, savedKeys, refused: failed.length > 0 || tries >= MOST_TRIES }
  }
  // Sent again as it is, it would only be refused again. It waits while another workout is open, or somebody else is here.
  const { refused, ...workout } = rest
  const isHere = refused && (await keptSession())?.user.id === uid
  if (!isHere || !(await bringBack(uid, workout))) return { status: 'partly', data: rest }
  toast.show({ text: "A part of your last workout isn't saved. Open Workout to see which.", ms: 8000 })
  return { status: 'sent' }
}

const notSent = (offline: boolean) => ({ status: offline ? ('offline' as const) : ('retry' as const) })

/** Habits that follow it are ticked now, for the day on which it was done. */
function tick(uid: string, source: 'walk' | 'workout', day: string) {
  void tellMeasured(uid)
  void tickAndTell(uid, source, day)
}
