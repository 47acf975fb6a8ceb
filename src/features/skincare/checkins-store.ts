import { cutText } from '@/core/cut-text'
import { type Answer, ask, failed, mapAnswer } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { changed } from '@/core/data/changed'
import { isMissing } from '@/core/data/missing-day'
import type { Database } from '@/core/data/schema.gen'
import { updateOne } from '@/core/data/writes'
import type { SkinCheckin } from './records'

const COLUMNS = ['id', 'local_date', 'feel', 'tags', 'factors', 'note'] as const

type Row = Pick<Database['public']['Tables']['skin_checkins']['Row'], (typeof COLUMNS)[number]>

const toCheckin = ({ local_date, ...row }: Row): SkinCheckin => ({ ...row, localDate: local_date })

/** From one day to another, both included, the latest first. */
export async function loadCheckins(uid: string, from: string, to: string): Promise<Answer<SkinCheckin[]>> {
  const rows = await ask(
    backend
      .from('skin_checkins')
      .select('id, local_date, feel, tags, factors, note')
      .eq('user_id', uid)
      .gte('local_date', from)
      .lte('local_date', to)
      .order('local_date', { ascending: false }),
    isMissing,
  )
  return mapAnswer(rows, (found) => found.map(toCheckin))
}

/** Those of a few days, such as the two that are compared. */
export async function loadCheckinsOn(uid: string, days: readonly string[]): Promise<Answer<SkinCheckin[]>> {
  const rows = await ask(
    backend
      .from('skin_checkins')
      .select('id, local_date, feel, tags, factors, note')
      .eq('user_id', uid)
      .in('local_date', [...days]),
    isMissing,
  )
  return mapAnswer(rows, (found) => found.map(toCheckin))
}

/** A note as it is stored; null without words. */
export const checkinNote = (text: string | null): string | null => cutText((text ?? '').trim(), 500).trim() || null

/** Begins a day's check-in, or gives it another face. Its words and its note stay. */
export async function saveFeel(uid: string, day: string, feel: number): Promise<Answer<SkinCheckin>> {
  const row = { user_id: uid, local_date: day, feel: Math.min(5, Math.max(1, Math.round(feel))) }
  const saved = await ask(
    backend
      .from('skin_checkins')
      .upsert(row, { onConflict: 'user_id,local_date' })
      .select('id, local_date, feel, tags, factors, note')
      .single(),
    isMissing,
  )
  return mapAnswer(saved, toCheckin)
}

/** Writes what was changed around a day's face, and nothing else: the rest may be newer on another phone. */
export async function saveAround(
  uid: string,
  day: string,
  { tags, factors, note }: Partial<Pick<SkinCheckin, 'tags' | 'factors' | 'note'>>,
): Promise<Answer<SkinCheckin>> {
  const words = {
    ...(tags && { tags: tags.slice(0, 12) }),
    ...(factors && { factors: factors.slice(0, 12) }),
    ...(note !== undefined && { note: checkinNote(note) }),
  }
  const which = { user_id: uid, local_date: day }
  return mapAnswer(await updateOne('skin_checkins', which, words, { back: COLUMNS, isMissing }), toCheckin)
}

/** Takes a day's check-in back while it holds nothing but a face. "taken": words were added to it, and it stays. */
export async function takeBackCheckin(id: string): Promise<Answer<unknown>> {
  const gone = await ask(
    backend
      .from('skin_checkins')
      .delete()
      .eq('id', id)
      .filter('tags', 'eq', '{}')
      .filter('factors', 'eq', '{}')
      .is('note', null)
      .select('id'),
    isMissing,
  )
  if (gone.state !== 'ready' || gone.value.length > 0) return gone
  const left = await ask(backend.from('skin_checkins').select('id').eq('id', id).limit(1), isMissing)
  if (left.state !== 'ready') return left
  if (left.value.length > 0) return failed('taken')
  changed('skin_checkins')
  return left
}
