import { ask } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import type { Restriction } from '@/core/data/pause-words'

/** The pause that the person is in, with its reason; null where there is none or it can't be told. */
export async function loadMyRestriction(): Promise<(Restriction & { reason: string | null; id: string }) | null> {
  const found = await ask(backend.rpc('my_restriction'))
  const row = found.state === 'ready' ? found.value[0] : undefined
  if (!row) return null
  const until = row.ends_at ? new Date(row.ends_at) : null
  return { kind: row.kind as Restriction['kind'], until, reason: row.reason, id: row.restriction_id }
}
