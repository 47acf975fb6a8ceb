import { type Answer, ask, failed } from '@/core/data/answer'
import { otherTable } from '@/core/data/backend'
import { chosenAmong } from '@/core/data/chosen'
import { loadPeople } from '@/core/data/people'
import { useLoad } from '@/core/data/use-load'
import { nameOf } from '../pact-words'

/** A direct chat, by the name of whoever it is with. */
export type DirectChat = { id: string; label: string }

type Row = { conversation_id: string; conversations: { conversation_members: { user_id: string }[] } }

/** By name. None where the server has no chats yet. */
export async function loadDirectChats(uid: string): Promise<Answer<DirectChat[]>> {
  const rows = await ask<Row[]>(
    otherTable('conversation_members')
      .select('conversation_id, conversations!inner(type, conversation_members(user_id))')
      .eq('user_id', uid)
      .eq('conversations.type', 'dm'),
  )
  if (rows.state === 'missing') return { state: 'ready', value: [] }
  if (rows.state === 'failed') return rows
  const chats = rows.value.flatMap(({ conversation_id: id, conversations }) => {
    const partner = conversations.conversation_members.find(({ user_id }) => user_id !== uid)
    return partner ? [{ id, partner: partner.user_id }] : []
  })
  const people = await loadPeople(chats.map(({ partner }) => partner))
  if (!people) return failed('refused', 'people')
  const named = chats.map(({ id, partner }) => ({ id, label: nameOf(people.get(partner)) }))
  return { state: 'ready', value: named.sort((a, b) => a.label.localeCompare(b.label)) }
}

/** Whom one has a direct chat with, and who of them a form has `picked`, as `chosenAmong` tells it. */
export function useDirectChats(uid: string, picked: string | null) {
  const { data, failed, reload } = useLoad(`direct-chats:${uid}`, () => loadDirectChats(uid))
  const all = data && (data.state === 'ready' ? data.value : [])
  return { all, chosen: chosenAmong(all, picked), failed: failed && !all, reload }
}

export type DirectChats = ReturnType<typeof useDirectChats>
