import { type Answer, ask, failed, mapAnswer } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { changed } from '@/core/data/changed'
import { surely } from '@/core/data/last-press'
import { writeOver } from '@/core/data/write-over'
import { addOnce, deleteOne, rowName, updateOne } from '@/core/data/writes'
import { isoDay } from '@/core/days'
import { isId, uuidv4 } from '@/core/ids'
import { type BirthdayRemind, columnsOf, type FriendInput, type FriendPage, toColumns } from './friend-rules'

// The Friends book: a private page a person, dated notes on it, and the days that somebody was part of. The server lets
// nobody but their owner near the rows, so single ones are asked for by id alone.

// Pages ------------------------------------------------------------------------------------------------------------

const PAGE =
  'id, name, nickname, how_met, met_on, met_on_precision, birthday_month, birthday_day, birthday_year, phone, linked_user_id, birthday_remind, in_memory, put_away_at, created_at'

export const listFriends = (uid: string): Promise<Answer<FriendPage[]>> =>
  ask(backend.from('friend_pages').select(PAGE).eq('owner_id', uid).order('name').limit(1000)) as Promise<
    Answer<FriendPage[]>
  >

/** Those with a reminder of their birthday: Today asks for no others. */
export const listBirthdays = (uid: string): Promise<Answer<FriendPage[]>> =>
  ask(
    backend.from('friend_pages').select(PAGE).eq('owner_id', uid).not('birthday_remind', 'is', null).order('name'),
  ) as Promise<Answer<FriendPage[]>>

/** Null: nobody's page, or none of the person's. */
export async function getFriend(id: string): Promise<Answer<FriendPage | null>> {
  if (!isId(id)) return { state: 'ready', value: null }
  const page = backend.from('friend_pages').select(PAGE).eq('id', id).maybeSingle()
  return ask(page) as Promise<Answer<FriendPage | null>>
}

/** Stores a new page and answers its id. Sent again with its client id it is the same page. */
export async function addFriend(uid: string, input: FriendInput, clientId: string): Promise<Answer<string>> {
  const row = { ...toColumns(input), owner_id: uid, client_id: clientId }
  const added = await addOnce('friend_pages', row, { by: 'client_id', back: ['id'] })
  return mapAnswer(added, ({ id }) => id)
}

/** Writes what was changed in the form, over the words that were `seen` there. */
export const changeFriend = (id: string, changes: Partial<FriendInput>, seen: Partial<FriendInput>[]) =>
  writeOver('friend_pages', id, columnsOf(changes), { seen: seen.map(columnsOf) })

type PageChange = {
  birthday_remind?: BirthdayRemind | null
  put_away_at?: string | null
  in_memory?: boolean
  keep_in_touch_days?: null
}

const changePage = (id: string, columns: PageChange) => updateOne('friend_pages', id, columns)

export const setBirthdayRemind = (id: string, remind: BirthdayRemind | null) =>
  changePage(id, { birthday_remind: remind })

/** Out of the book, not deleted. */
export const setPutAway = (id: string, on: boolean) =>
  changePage(id, { put_away_at: on ? new Date().toISOString() : null })

export const setInMemory = (id: string, on: boolean) =>
  changePage(id, on ? { in_memory: on, keep_in_touch_days: null } : { in_memory: on })

/** The page's notes and mentions go with it. */
export const deleteFriend = (id: string) => deleteOne('friend_pages', id)

export const ALREADY_LINKED = 'friend:already_linked'
export const NOT_LINKABLE = 'friend:not_available'

const ofPage = (id: string) => rowName('friend_pages', { id })

/** Notes which account a page is about. That person is never told. */
export async function linkFriend(pageId: string, userId: string): Promise<Answer<true>> {
  const linked = await surely(ofPage(pageId), () =>
    ask(backend.rpc('link_friend_page', { _page_id: pageId, _user_id: userId })),
  )
  if (linked.state !== 'ready') return linked
  changed('friend_pages')
  if (linked.value === 'linked') return { state: 'ready', value: true }
  return failed('refused', linked.value === 'already_linked' ? ALREADY_LINKED : NOT_LINKABLE)
}

export async function unlinkFriend(pageId: string): Promise<Answer<true>> {
  const unlinked = await surely(ofPage(pageId), () => ask(backend.rpc('unlink_friend_page', { _page_id: pageId })))
  if (unlinked.state !== 'ready') return unlinked
  changed('friend_pages')
  return unlinked.value === 'unlinked' ? { state: 'ready', value: true } : failed('gone')
}

// Notes ------------------------------------------------------------------------------------------------------------

export type NoteKind = 'talked' | 'met' | 'thanks' | 'note'

export type FriendNote = {
  id: string
  friend_id: string
  kind: NoteKind
  body: string | null
  local_date: string
  created_at: string
}

export const NOTES_PAGE = 20
const NOTE = 'id, friend_id, kind, body, local_date, created_at'

/** The newest notes, or those before the `created_at` of the last one shown. */
export function listNotes(pageId: string, before?: string, most = NOTES_PAGE): Promise<Answer<FriendNote[]>> {
  const notes = backend.from('friend_notes').select(NOTE).eq('friend_id', pageId)
  const older = before ? notes.lt('created_at', before) : notes
  return ask(older.order('created_at', { ascending: false }).limit(most)) as Promise<Answer<FriendNote[]>>
}

/** A note sent again with its client id is the same one, with its newest words. */
export async function addNote(
  uid: string,
  pageId: string,
  kind: NoteKind,
  body?: string | null,
  clientId = uuidv4(),
  day = isoDay(new Date()),
): Promise<Answer<FriendNote>> {
  const row = {
    owner_id: uid,
    client_id: clientId,
    friend_id: pageId,
    kind,
    body: body?.trim() || null,
    local_date: day,
  }
  const added = await addOnce('friend_notes', row, {
    by: 'client_id',
    tells: ['friend_id', 'kind', 'body'],
    back: ['id', 'friend_id', 'kind', 'body', 'local_date', 'created_at'],
  })
  return mapAnswer(added, (note) => note as FriendNote)
}

export const deleteNote = (id: string) => deleteOne('friend_notes', id)

// People in a day --------------------------------------------------------------------------------------------------

/** The ids of the pages of those who were part of a day, as they were named. */
export async function listMentions(uid: string, day: string): Promise<Answer<string[]>> {
  const named = await ask(
    backend.from('friend_mentions').select('friend_id').eq('owner_id', uid).eq('local_date', day).order('created_at'),
  )
  if (named.state !== 'ready') return named
  return { state: 'ready', value: [...new Set(named.value.map(({ friend_id }) => friend_id))] }
}

export const addMention = (uid: string, pageId: string, day: string, source: 'day' | 'diary') =>
  surely(`mention ${pageId} ${day}`, () =>
    ask(
      backend
        .from('friend_mentions')
        .upsert(
          { owner_id: uid, friend_id: pageId, local_date: day, source },
          { onConflict: 'owner_id,friend_id,local_date,source', ignoreDuplicates: true },
        ),
    ),
  )

/** Wherever the person was named that day. */
export const removeMention = (uid: string, pageId: string, day: string) =>
  surely(`mention ${pageId} ${day}`, () =>
    ask(backend.from('friend_mentions').delete().eq('owner_id', uid).eq('friend_id', pageId).eq('local_date', day)),
  )
