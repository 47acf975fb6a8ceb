import { backend } from '@/core/data/backend'
import { timeZone } from '@/core/days'

let told = ''

/** Tells the server where the person is, so that its days end when theirs do. They may have travelled since. */
export async function tellTimeZone(userId: string): Promise<void> {
  const place = `${userId} ${timeZone()}`
  if (!userId || place === told) return
  const { error } = await backend.rpc('tell_zone', { _zone: timeZone() })
  if (!error) told = place
}
