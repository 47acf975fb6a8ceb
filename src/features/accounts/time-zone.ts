import { backend } from '@/core/data/backend'
import { timeZone } from '@/core/days'

/** Tells the server where the person is, so that its days end when theirs do. */
export async function tellTimeZone(userId: string): Promise<void> {
  if (userId) await backend.rpc('tell_zone', { _zone: timeZone() })
}
