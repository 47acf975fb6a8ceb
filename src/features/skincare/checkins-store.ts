import { cutText } from '@/core/cut-text'
import { type Answer, ask, failed, mapAnswer } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { changed } from '@/core/data/changed'
import { surely } from '@/core/data/last-press'
import { isMissing } from '@/core/data/missing'
import type { Database } from '@/core/data/schema.gen'
import { changeFrom, writeOver } from '@/core/data/write-over'
import { rowName } from '@/core/data/writes'
import { bothLines } from './both-lines'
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
  )
  return mapAnswer(rows, (found) => found.map(toCheckin))
}

/** A note as it is stored; null without words. */
export const checkinNote = (text: string | null): string | null => cutText((text ?? '').trim(), 500).trim() || null

const dayOf = (uid: string, day: string) => ({ user_id: uid, local_date: day })

/** Begins a day's check-in, or gives it another face. Its words and its note stay. */
export async function saveFeel(uid: string, day: string, feel: number): Promise<Answer<SkinCheckin>> {
  const which = dayOf(uid, day)
  const row = { ...which, feel: Math.min(5, Math.max(1, Math.round(feel))) }
  const saved = await surely(rowName('skin_checkins', which), () =>
    ask(
      backend
        .from('skin_checkins')
        .upsert(row, { onConflict: 'user_id,local_date' })
        .select('id, local_date, feel, tags, factors, note')
        .single(),
    ),
  )
  return mapAnswer(saved, toCheckin)
}

type Words = Partial<Pick<SkinCheckin, 'tags' | 'factors'>>

/** Saves a word that was tapped around a day's face. Those that another phone has tapped stay. */
export async function saveWords(uid: string, day: string, words: Words, seen: Words): Promise<Answer<SkinCheckin>> {
  const asked = { seen: [seen], lastCounts: true, back: COLUMNS, isMissing }
  return mapAnswer(await writeOver('skin_checkins', dayOf(uid, day), words, asked), toCheckin)
}

/** Saves a day's line over those that were `seen`. One that another phone has written since stays above it. */
export async function saveLine(
  uid: string,
  day: string,
  line: string | null,
  seen: (string | null)[],
): Promise<Answer<SkinCheckin>> {
  const mine = checkinNote(line)
  const next = ({ note }: { note: string | null }) => ({
    note: seen.includes(note) ? mine : checkinNote(bothLines(mine, note, null)),
  })
  const asked = { back: COLUMNS, isMissing }
  const write = () => changeFrom('skin_checkins', dayOf(uid, day), ['note'], next, asked)
  return mapAnswer(await surely(`skin line ${day}`, write), toCheckin)
}

/** Takes a day's check-in back while it holds nothing but a face. "taken": words were added to it, and it stays. */
export const takeBackCheckin = (id: string): Promise<Answer<unknown>> =>
  surely(`skin checkin ${id}`, () => deleteBare(id))

async function deleteBare(id: string): Promise<Answer<unknown>> {
  const gone = await ask(
    backend
      .from('skin_checkins')
      .delete()
      .eq('id', id)
      .filter('tags', 'eq', '{}')
      .filter('factors', 'eq', '{}')
      .is('note', null)
      .select('id'),
  )
  if (gone.state !== 'ready' || gone.value.length > 0) return gone
  const left = await ask(backend.from('skin_checkins').select('id').eq('id', id).limit(1))
  if (left.state !== 'ready') return left
  if (left.value.length > 0) return failed('taken')
  changed('skin_checkins')
  return left
}
