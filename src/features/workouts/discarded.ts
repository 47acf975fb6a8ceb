import { type OutboxSender, queueWrite } from '@/core/data/outbox'
import { deleteOne } from '@/core/data/writes'

/**
 * For a workout or walk that was thrown away after a save whose answer never came: the server may have it all the same. It
 * goes from there as soon as there is a connection.
 */
export const takeBackDiscarded = (uid: string, sessionId: string) =>
  queueWrite(uid, 'discarded_workout', sessionId, null, { tells: 'never' })

export const sendDiscarded: OutboxSender = async (_uid, { key }) => {
  const gone = await deleteOne('activity_sessions', key)
  if (gone.state === 'ready') return { status: 'sent' }
  return { status: gone.state === 'failed' && gone.why === 'offline' ? 'offline' : 'retry' }
}
