import { type Answer, ask, mapAnswer } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { changed } from '@/core/data/changed'
import { surely } from '@/core/data/last-press'
import { noteMissing } from '@/core/data/missing'
import { DAY_MS } from '@/core/days'
import type { Community, Membership, Rule, Tag } from './types'

const COMMUNITY =
  'id, slug, name, about, welcome, guidelines, rules, kind, niche, require_flair, slow_mode_s, hold_first_post, min_account_days, archived_at'
const MEMBERSHIP = 'community_id, role, notify_level, muted_until, timeout_until, banned_at, helper'

type Stored = Omit<Community, 'rules'> & { rules: unknown }

/** Rules without a title aren't shown. */
export const toCommunity = (row: Stored): Community => ({
  ...row,
  rules: (Array.isArray(row.rules) ? row.rules : [])
    .filter((rule): rule is Rule => typeof rule?.title === 'string')
    .map(({ title, body }) => ({ title, body: typeof body === 'string' ? body : '' })),
})

export type CommunityPage = { community: Community; membership: Membership | null; tags: Tag[]; isMod: boolean }

/** One community with the person's own place in it, in one request. Null: there is none of that name. */
export const loadCommunity = (slug: string, uid: string) => findCommunity('slug', slug, uid)

/** The community that a post names. */
export const loadCommunityById = (id: string, uid: string) => findCommunity('id', id, uid)

async function findCommunity(by: 'slug' | 'id', which: string, uid: string): Promise<Answer<CommunityPage | null>> {
  const row = backend
    .from('communities')
    .select(`${COMMUNITY}, community_members(${MEMBERSHIP}), community_flairs(id, name, position)`)
    .eq(by, which)
    .eq('community_members.user_id', uid)
    .order('position', { referencedTable: 'community_flairs' })
    .maybeSingle()
  return mapAnswer(await ask(row), (found) => {
    if (!found) return null
    const { community_members, community_flairs, ...community } = found
    const membership = (community_members[0] ?? null) as Membership | null
    const isMod = !!membership && membership.role !== 'member' && !membership.banned_at
    return { community: toCommunity(community as Stored), membership, tags: community_flairs, isMod }
  })
}

export type CommunityList = {
  all: Community[]
  /** By community. */
  mine: Map<string, Membership>
  /** Where something is new for the person. */
  unread: ReadonlySet<string>
  /** Where somebody wrote in the last seven days. */
  active: ReadonlySet<string>
}

const MOST = 200

/**
 * The person's own communities and the first 200 of all, by name. What is only a mark on a row may fail alone: it stays as it is
 * `shown` by then.
 */
export async function loadCommunities(
  uid: string,
  shown: () => CommunityList | null = () => null,
): Promise<Answer<CommunityList>> {
  const since = new Date(Date.now() - 7 * DAY_MS).toISOString()
  const [all, own, unread, active] = await Promise.all([
    ask(backend.from('communities').select(COMMUNITY).order('name').limit(MOST)),
    ask(backend.from('community_members').select(`${MEMBERSHIP}, communities(${COMMUNITY})`).eq('user_id', uid)),
    ask(backend.rpc('community_unread')),
    ask(backend.rpc('community_active_since', { _since: since })),
  ])
  if (all.state === 'missing') noteMissing('communities')
  if (all.state !== 'ready') return all
  if (own.state !== 'ready') return own
  const found = new Map<string, Stored>()
  for (const { communities } of own.value) if (communities) found.set(communities.id, communities as Stored)
  for (const row of all.value) found.set(row.id, row as Stored)
  const ids = (rows: { community_id: string }[]) => new Set(rows.map(({ community_id }) => community_id))
  return {
    state: 'ready',
    value: {
      all: [...found.values()].map(toCommunity).sort((a, b) => a.name.localeCompare(b.name)),
      mine: new Map(
        own.value.map(({ communities: _row, ...membership }) => [membership.community_id, membership as Membership]),
      ),
      unread:
        unread.state === 'ready'
          ? ids(unread.value.filter((row) => row.has_unread || row.followed_unread))
          : (shown()?.unread ?? new Set()),
      active: active.state === 'ready' ? ids(active.value) : (shown()?.active ?? new Set()),
    },
  }
}

/** Whether the person has read the note of peer support; without it such communities stay closed. */
export type Prefs = {
  support_ok: boolean
  age_confirmed_at: string | null
  show_noted: boolean
  hidden_feelings: string[]
}

const NO_PREFS: Prefs = { support_ok: false, age_confirmed_at: null, show_noted: false, hidden_feelings: [] }

export async function loadPrefs(uid: string): Promise<Answer<Prefs>> {
  const row = backend
    .from('community_prefs')
    .select('support_ok, age_confirmed_at, show_noted, hidden_feelings')
    .eq('user_id', uid)
    .maybeSingle()
  return mapAnswer(await ask(row), (found) => found ?? NO_PREFS)
}

export const supportReady = (prefs: Prefs | null | undefined): boolean =>
  !!prefs?.support_ok && !!prefs.age_confirmed_at

export const confirmSupport = (uid: string, now = new Date()): Promise<Answer<unknown>> =>
  surely(`community prefs ${uid}`, () =>
    ask(
      backend
        .from('community_prefs')
        .upsert({ user_id: uid, support_ok: true, age_confirmed_at: now.toISOString() }, { onConflict: 'user_id' }),
    ),
  )

async function asMember(id: string, write: () => Promise<Answer<unknown>>): Promise<Answer<unknown>> {
  const answer = await surely(`membership ${id}`, write)
  if (answer.state === 'ready') changed('community_members')
  return answer
}

export const joinCommunity = (id: string) => asMember(id, () => ask(backend.rpc('join_community', { _cid: id })))

export const leaveCommunity = (id: string) => asMember(id, () => ask(backend.rpc('leave_community', { _cid: id })))

export const updateMembership = (
  id: string,
  patch: Partial<Pick<Membership, 'notify_level' | 'muted_until' | 'helper'>>,
) => asMember(id, () => ask(backend.rpc('update_my_membership', { _cid: id, _patch: patch })))

/** Nobody waits for it. */
export const markCommunityRead = (id: string) => void ask(backend.rpc('mark_community_read', { _cid: id }))
