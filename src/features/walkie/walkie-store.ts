import { type Answer, ask, mapAnswer, type Response } from '@/core/data/answer'
import { anyTable, backend } from '@/core/data/backend'
import { changed } from '@/core/data/changed'
import { surely } from '@/core/data/last-press'
import { keptUntilAnswered, sendOnlyYou } from '@/core/data/only-you'
import { deleteOne } from '@/core/data/writes'
import { makeFileSigner } from '@/core/files/signed-files'
import { sweepNotes } from './sweep'
import { PLACES, type WalkieNote, type WalkiePlace } from './walkie-rules'

/** Addresses of notes to play. */
export const noteFiles = makeFileSigner('walkie-notes')

const NEWEST = 50

type Row = {
  id: string
  sender_id: string
  duration_ms: number
  path: string
  created_at: string
  users: { display_name: string | null; username: string | null } | null
}

const noteOf = ({ id, sender_id, duration_ms, path, created_at, users }: Row): WalkieNote => ({
  id,
  senderId: sender_id,
  senderName: users?.display_name || users?.username || null,
  durationMs: duration_ms,
  path,
  createdAt: created_at,
})

/** The newest notes, in the order in which they were said. */
export async function loadNotes({ kind, id }: WalkiePlace): Promise<Answer<WalkieNote[]>> {
  const { table, column } = PLACES[kind]
  const rows: Response<Row[]> = anyTable(table)
    .select('id, sender_id, duration_ms, path, created_at, users(display_name, username)')
    .eq(column, id)
    .order('created_at', { ascending: false })
    .order('id')
    .limit(NEWEST)
  return mapAnswer(await ask(rows), (newest) => newest.map(noteOf).reverse())
}

/** Takes one's own note back, for everybody. */
export async function removeNote(uid: string, { kind }: WalkiePlace, id: string): Promise<Answer<boolean>> {
  const remove = () => deleteOne(PLACES[kind].table, id)
  const removed = await keptUntilAnswered(uid, 'walkie_removal', `${kind} ${id}`, remove)
  if (removed.state === 'ready') void sweepNotes(uid, true)
  return removed
}

/** Takes a note back for which that was pressed before the app was closed. */
export const sendRemoval = sendOnlyYou((_uid, about) => {
  const [kind, id = ''] = about.split(' ')
  return deleteOne(PLACES[kind as WalkiePlace['kind']].table, id)
})

/** How many days a circle keeps its notes. */
export async function loadKeepDays(circleId: string): Promise<Answer<number | null>> {
  const row = backend.from('circles').select('walkie_keep_days').eq('id', circleId).maybeSingle()
  return mapAnswer(await ask(row), (circle) => circle?.walkie_keep_days ?? null)
}

export async function setKeepDays(circleId: string, days: number): Promise<Answer<unknown>> {
  const choice = { _circle: circleId, _days: days }
  const set = await surely(`walkie days ${circleId}`, () => ask(backend.rpc('set_walkie_keep', choice)))
  if (set.state === 'ready') changed('circles')
  return set
}
