import { ask } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { noteMissing } from '@/core/data/missing'
import { isThere } from './is-there'

const AT_ONCE = 100
const EVERY_MS = 3_600_000

let last = { uid: '', at: 0 }

/**
 * Removes the files of one's notes that are gone, which the server lists: only their sender may. It looks once an hour, or
 * `now`.
 */
export async function sweepNotes(uid: string, now = false): Promise<void> {
  if (!uid || (!now && last.uid === uid && Date.now() - last.at < EVERY_MS)) return
  last = { uid, at: Date.now() }
  const rows = backend.from('walkie_purge').select('path').eq('sender_id', uid).limit(AT_ONCE)
  const listed = await ask(rows)
  isThere.walkie = listed.state !== 'missing'
  if (listed.state === 'missing') noteMissing('walkie notes')
  // Nobody looked: the next time comes sooner.
  if (listed.state === 'failed') last.at = 0
  if (listed.state !== 'ready' || listed.value.length === 0) return

  const paths = listed.value.map(({ path }) => path)
  const { data } = await backend.storage
    .from('walkie-notes')
    .remove(paths)
    .catch(() => ({ data: null }))
  const gone = (data ?? []).map(({ name }) => name).filter((name) => paths.includes(name))
  if (gone.length > 0) await ask(backend.from('walkie_purge').delete().in('path', gone))
}
