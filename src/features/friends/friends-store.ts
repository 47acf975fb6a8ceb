import { backend } from '@/core/data/backend'
import { clearDraft, readDraft, writeDraft } from '@/core/data/drafts'
import type { Failure } from '@/core/data/missing'
import { isMissing } from '@/core/data/missing-day'
import { isoDay } from '@/core/days'
import { uuidv4 } from '@/core/ids'
import { type BirthdayRemind, type FriendInput, type FriendPage, toColumns } from './friend-rules'

// The Friends book: a private page a person, dated notes on it, and the days that somebody was part of. The server lets
// nobody but their owner near the rows, so single ones are asked for by id alone.

/** "missing": the server has no Friends book yet. */
export type FriendsLoad<T> = { state: 'ready'; value: T } | { state: 'missing' } | { state: 'error' }

type Answer<T> = { data: T; error: Failure }

async function load<T>(ask: () => PromiseLike<Answer<T>>): Promise<FriendsLoad<T>> {
  try {
    const { data, error } = await ask()
    if (!error) return { state: 'ready', value: data }
    return { state: isMissing(error) ? 'missing' : 'error' }
  } catch {
    return { state: 'error' }
  }
}

/** Whether a write was done: no error, and a row where one is asked back. */
async function done(work: () => PromiseLike<{ data?: unknown; count?: number | null; error: Failure }>, rows = true) {
  try {
    const { data, count, error } = await work()
    return !error && (!rows || !!data || (count ?? 0) > 0)
  } catch {
    return false
  }
}

// Pages ------------------------------------------------------------------------------------------------------------

const PAGE =
  'id, name, nickname, how_met, met_on, met_on_precision, birthday_month, birthday_day, birthday_year, phone, linked_user_id, birthday_remind, in_memory, put_away_at, created_at'

export const listFriends = (uid: string): Promise<FriendsLoad<FriendPage[]>> =>
  load(
    async () =>
      (await backend.from('friend_pages').select(PAGE).eq('owner_id', uid).order('name').limit(1000)) as Answer<
        FriendPage[]
      >,
  )

export const getFriend = (id: string): Promise<FriendsLoad<FriendPage | null>> =>
  load(
    async () =>
      (await backend.from('friend_pages').select(PAGE).eq('id', id).maybeSingle()) as Answer<FriendPage | null>,
  )

/** Saves the form as a new page or over the given one. A new page sent again with its client id is the same page. */
export async function saveFriend(
  uid: string,
  input: FriendInput,
  { id, clientId }: { id?: string | null; clientId: string },
): Promise<{ ok: true; id: string } | { ok: false }> {
  const columns = toColumns(input)
  const pages = () => backend.from('friend_pages')
  try {
    if (id) {
      const saved = await done(() => pages().update(changed(columns)).eq('id', id).select('id').maybeSingle())
      return saved ? { ok: true, id } : { ok: false }
    }
    const made = await pages()
      .insert({ ...columns, owner_id: uid, client_id: clientId })
      .select('id')
      .single()
    if (made.data) return { ok: true, id: made.data.id }
    if (made.error.code !== '23505') return { ok: false }
    const { data } = await pages().select('id').eq('client_id', clientId).maybeSingle()
    return data ? { ok: true, id: data.id } : { ok: false }
  } catch {
    return { ok: false }
  }
}

const changed = <T extends object>(columns: T) => ({ ...columns, updated_at: new Date().toISOString() })

type PageChange = {
  birthday_remind?: BirthdayRemind | null
  put_away_at?: string | null
  in_memory?: boolean
  keep_in_touch_days?: null
}

const changePage = (id: string, columns: PageChange): Promise<boolean> =>
  done(() => backend.from('friend_pages').update(changed(columns)).eq('id', id).select('id').maybeSingle())

export const setBirthdayRemind = (id: string, remind: BirthdayRemind | null): Promise<boolean> =>
  changePage(id, { birthday_remind: remind })

/** Out of the book, not deleted. */
export const setPutAway = (id: string, on: boolean): Promise<boolean> =>
  changePage(id, { put_away_at: on ? new Date().toISOString() : null })

export const setInMemory = (id: string, on: boolean): Promise<boolean> =>
  changePage(id, on ? { in_memory: on, keep_in_touch_days: null } : { in_memory: on })

/** The page's notes and mentions go with it. */
export const deleteFriend = (id: string): Promise<boolean> =>
  done(() => backend.from('friend_pages').delete({ count: 'exact' }).eq('id', id))

export type LinkAnswer = 'linked' | 'already_linked' | 'not_available' | 'failed'

/** Notes which account a page is about. That person is never told. */
export async function linkFriend(pageId: string, userId: string): Promise<LinkAnswer> {
  try {
    const { data, error } = await backend.rpc('link_friend_page', { _page_id: pageId, _user_id: userId })
    if (error) return 'failed'
    return data === 'linked' || data === 'already_linked' ? data : 'not_available'
  } catch {
    return 'failed'
  }
}

export async function unlinkFriend(pageId: string): Promise<boolean> {
  try {
    const { data, error } = await backend.rpc('unlink_friend_page', { _page_id: pageId })
    return !error && data === 'unlinked'
  } catch {
    return false
  }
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
export const listNotes = (pageId: string, before?: string): Promise<FriendsLoad<FriendNote[]>> =>
  load(async () => {
    const notes = backend.from('friend_notes').select(NOTE).eq('friend_id', pageId)
    const older = before ? notes.lt('created_at', before) : notes
    return (await older.order('created_at', { ascending: false }).limit(NOTES_PAGE)) as Answer<FriendNote[]>
  })

/** A note sent again with its client id is stored once. */
export async function addNote(
  uid: string,
  pageId: string,
  kind: NoteKind,
  body?: string | null,
  clientId = uuidv4(),
): Promise<{ ok: true; note: FriendNote } | { ok: false }> {
  const row = {
    owner_id: uid,
    client_id: clientId,
    friend_id: pageId,
    kind,
    body: body?.trim() || null,
    local_date: isoDay(new Date()),
  }
  try {
    const notes = () => backend.from('friend_notes')
    let { data, error } = await notes().insert(row).select(NOTE).maybeSingle()
    if (error?.code === '23505') ({ data, error } = await notes().select(NOTE).eq('client_id', clientId).maybeSingle())
    return data && !error ? { ok: true, note: data as FriendNote } : { ok: false }
  } catch {
    return { ok: false }
  }
}

export const deleteNote = (id: string): Promise<boolean> =>
  done(() => backend.from('friend_notes').delete({ count: 'exact' }).eq('id', id))

// People in a day --------------------------------------------------------------------------------------------------

/** The ids of the pages of those who were part of a day, as they were named. */
export const listMentions = (uid: string, day: string): Promise<FriendsLoad<string[]>> =>
  load(async () => {
    const { data, error } = await backend
      .from('friend_mentions')
      .select('friend_id')
      .eq('owner_id', uid)
      .eq('local_date', day)
      .order('created_at')
    return { data: [...new Set((data ?? []).map(({ friend_id }) => friend_id))], error }
  })

export const addMention = (uid: string, pageId: string, day: string, source: 'day' | 'diary'): Promise<boolean> =>
  done(
    () =>
      backend
        .from('friend_mentions')
        .upsert(
          { owner_id: uid, friend_id: pageId, local_date: day, source },
          { onConflict: 'owner_id,friend_id,local_date,source', ignoreDuplicates: true },
        ),
    false,
  )

/** Wherever the person was named that day. */
export const removeMention = (uid: string, pageId: string, day: string): Promise<boolean> =>
  done(
    () => backend.from('friend_mentions').delete().eq('owner_id', uid).eq('friend_id', pageId).eq('local_date', day),
    false,
  )

// What is being typed ----------------------------------------------------------------------------------------------

export type FriendDraft = { clientId: string; input: FriendInput }

export const friendDraftKey = (uid: string, pageId?: string | null) => `wendlow:friends:draft:${uid}:${pageId ?? 'new'}`

export const readFriendDraft = (uid: string, pageId?: string | null) =>
  readDraft<FriendDraft>(friendDraftKey(uid, pageId))

export const writeFriendDraft = (uid: string, pageId: string | null | undefined, draft: FriendDraft) =>
  writeDraft(friendDraftKey(uid, pageId), draft)

export const clearFriendDraft = (uid: string, pageId?: string | null) => clearDraft(friendDraftKey(uid, pageId))
