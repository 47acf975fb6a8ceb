import { type Answer, ask, failed } from '@/core/data/answer'
import { backend, otherTable } from '@/core/data/backend'
import { changed } from '@/core/data/changed'
import { loadPeople } from '@/core/data/people'
import type { LoadedPact } from './pact'
import { nameOf, type PactResult } from './pact-words'

// Servers from before there were asks, skips, freezes and away days. A pact begins at once in a chat and is only ticked.

type Row = {
  id: string
  title: string
  action: string
  current_count: number | null
  best_count: number | null
  broken_at: string | null
  conversation_id: string | null
  created_by_user_id: string | null
  start_date: string | null
  mutual_streak_members: { user_id: string }[]
  mutual_streak_logs: { user_id: string }[]
}

const COLUMNS =
  'id, title, action, current_count, best_count, broken_at, conversation_id, created_by_user_id, start_date, mutual_streak_members(user_id), mutual_streak_logs(user_id)'

export async function loadOlderPacts(uid: string, today: string): Promise<Answer<LoadedPact[]>> {
  const mine = await ask<{ streak_id: string }[]>(
    backend.from('mutual_streak_members').select('streak_id').eq('user_id', uid),
  )
  if (mine.state !== 'ready') return mine
  if (mine.value.length === 0) return { state: 'ready', value: [] }
  const ids = mine.value.map(({ streak_id }) => streak_id)
  const found = await ask<Row[]>(
    backend.from('mutual_streaks').select(COLUMNS).in('id', ids).eq('mutual_streak_logs.date', today),
  )
  if (found.state !== 'ready') return found
  const people = await loadPeople(found.value.flatMap((row) => row.mutual_streak_members.map(({ user_id }) => user_id)))
  if (!people) return failed('refused', 'people')
  const names = Object.fromEntries([...people].map(([id, one]) => [id, nameOf(one)]))

  const value = found.value.map((row): LoadedPact => {
    const members = row.mutual_streak_members.map(({ user_id }) => user_id)
    const others = members.filter((id) => id !== uid)
    const [partnerId = null] = others
    return {
      id: row.id,
      title: row.title,
      action: row.action,
      conversationId: row.conversation_id,
      createdBy: row.created_by_user_id,
      startDate: row.start_date ?? today,
      members,
      partnerId,
      partnerName: (partnerId && names[partnerId]) || 'Someone',
      partnerUsername: (partnerId && people.get(partnerId)?.username) || null,
      partners: others.map((id) => names[id] ?? 'Someone'),
      names,
      stage: 'active',
      hadPartner: others.length > 0,
      askedName: null,
      ready: false,
      input: null,
      doneToday: row.mutual_streak_logs.map(({ user_id }) => user_id),
      brokenAt: row.broken_at,
      memberCount: members.length,
      storedRun: row.current_count ?? 0,
      storedBest: row.best_count ?? 0,
    }
  })
  return { state: 'ready', value }
}

/** Ticks today. Nothing there takes a tick back. */
export async function logOlderPact(uid: string, pactId: string, day: string): Promise<PactResult> {
  const row = { streak_id: pactId, user_id: uid, date: day }
  const added = await ask(otherTable('mutual_streak_logs').insert(row))
  // An answer that got lost: it is ticked already.
  if (added.state !== 'ready' && !(added.state === 'failed' && added.why === 'taken'))
    return { ok: false, why: 'failed' }
  await ask(backend.rpc('recompute_mutual_streak', { _streak_id: pactId }))
  changed('mutual_streaks')
  return { ok: true }
}

/** Begins a pact in a direct chat, without asking. */
export async function startOlderPact(conversationId: string, title: string, action: string): Promise<PactResult> {
  const args = { conv_id: conversationId, streak_title: title.trim(), streak_action: action.trim() }
  // biome-ignore lint/suspicious/noExplicitAny: today's schema has no such procedure
  const started = await ask((backend as any).rpc('create_dm_streak', args))
  if (started.state !== 'ready') return { ok: false, why: 'failed' }
  changed('mutual_streaks')
  return { ok: true }
}
