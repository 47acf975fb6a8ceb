import { cutText } from '@/core/cut-text'
import { backend } from '@/core/data/backend'
import { dropWrite } from '@/core/data/outbox'
import { writeOver } from '@/core/data/write-over'
import { deleteOne } from '@/core/data/writes'
import { isId } from '@/core/ids'
import type { RoutePoint } from './geometry'
import { unpackRoute } from './route'
import { forgetRoute } from './routes'

// Each of these throws when it can't be read. Lists come without the routes, which are by far the greatest part of a walk.

export type ListedWalk = Awaited<ReturnType<typeof loadWalks>>[number]
export type MonthWalk = Awaited<ReturnType<typeof loadMonth>>[number]

export const PAGE = 30
const MOST_OF_MONTH = 200

/** So many walks, the newest first. */
export async function loadWalks(uid: string, from = 0, count = PAGE) {
  const { data, error } = await backend
    .from('activity_sessions')
    .select('id, local_date, started_at, duration_s, distance_m, note, source')
    .eq('user_id', uid)
    .eq('kind', 'walk')
    .order('local_date', { ascending: false })
    .order('created_at', { ascending: false })
    .range(from, from + count - 1)
  if (error) throw error
  return data
}

/** The walks since a day, for their sum and their map. */
export async function loadMonth(uid: string, since: string) {
  const { data, error } = await backend
    .from('activity_sessions')
    .select('id, duration_s, distance_m, source')
    .eq('user_id', uid)
    .eq('kind', 'walk')
    .gte('local_date', since)
    .order('created_at', { ascending: false })
    .limit(MOST_OF_MONTH)
  if (error) throw error
  return data
}

export type WalkDetail = {
  id: string
  local_date: string
  started_at: string | null
  ended_at: string | null
  duration_s: number | null
  distance_m: number | null
  steps: number | null
  note: string | null
  source: string
  route: RoutePoint[]
}

/** One walk; an empty answer when there is none that is this person's. */
export async function loadWalk(uid: string, id: string): Promise<{ walk: WalkDetail | null }> {
  if (!isId(id)) return { walk: null }
  const { data, error } = await backend
    .from('activity_sessions')
    .select('id, local_date, started_at, ended_at, duration_s, distance_m, steps, note, source, route')
    .eq('id', id)
    .eq('user_id', uid)
    .maybeSingle()
  if (error) throw error
  return { walk: data && { ...data, route: unpackRoute(data.route) } }
}

export const LONGEST_NOTE = 2000

export type WalkWords = { note: string }

/** A field may cut its last emoji in half, which the server refuses. */
const noteOf = ({ note = '' }: Partial<WalkWords>) => ({ note: cutText(note, LONGEST_NOTE).trim() || null })

/** `seen` is what the person knows to have stood there. */
export const saveWalkNote = (uid: string, id: string, words: WalkWords, seen: readonly Partial<WalkWords>[]) =>
  writeOver('activity_sessions', { id, user_id: uid }, noteOf(words), { seen: seen.map(noteOf) })

export async function deleteWalk(uid: string, id: string) {
  const gone = await deleteOne('activity_sessions', { id, user_id: uid })
  if (gone.state !== 'ready') return gone
  // It may wait here still, where it was sent without an answer.
  await dropWrite(uid, 'finished_walk', id)
  await forgetRoute(uid, id)
  return gone
}
