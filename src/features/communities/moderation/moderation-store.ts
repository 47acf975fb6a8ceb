import { type Answer, ask, failed, mapAnswer } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { changed } from '@/core/data/changed'
import { surely } from '@/core/data/last-press'
import { merged } from '@/core/data/merged'
import type { Person } from '@/core/data/people'
import { callOver } from '@/core/data/write-over'
import { addOnce, deleteOne } from '@/core/data/writes'
import { typedWords } from '@/features/safety/typed-words'
import type { CommunityPost, CommunityReply, Rule, Tag } from '../types'

/** What waits for a look. A reply brings the title of its post. */
export type Waiting = ({ type: 'post' } & CommunityPost) | ({ type: 'reply'; title: string } & CommunityReply)

/** Those with crisis words first, then what has waited longest, as the server orders them. */
export const loadQueue = async (community: string): Promise<Answer<Waiting[]>> =>
  mapAnswer(await ask(backend.rpc('community_queue', { _cid: community })), (rows) => rows as unknown as Waiting[])

export type LogLine = {
  id: string
  action: string
  target_type: string | null
  reason: string | null
  created_at: string
  actor: Person | null
  target: Person | null
}

export const loadLog = async (community: string): Promise<Answer<LogLine[]>> =>
  mapAnswer(await ask(backend.rpc('community_log', { _cid: community })), (rows) => rows as unknown as LogLine[])

export type ModAction = 'approve' | 'remove' | 'lock' | 'unlock' | 'pin' | 'unpin' | 'timeout' | 'ban'

type Step = {
  action: ModAction
  /** "member" with a person's id, for a pause or a ban. */
  type: 'post' | 'reply' | 'member'
  id: string
  reason?: string
  hours?: number
}

export async function modAction(
  community: string,
  { action, type, id, reason, hours }: Step,
): Promise<Answer<unknown>> {
  const answer = await surely(`moderation ${id}`, () =>
    ask(
      backend.rpc('community_mod_action', {
        _cid: community,
        _action: action,
        _target_type: type,
        _target_id: id,
        _reason: reason,
        _hours: hours,
      }),
    ),
  )
  if (answer.state === 'ready') changed('community_posts')
  return answer
}

export type Settings = {
  about: string
  welcome: string
  guidelines: string
  rules: Rule[]
  slow_mode_s: number
  hold_first_post: boolean
  require_flair: boolean
  min_account_days: number
  /** Staff alone change it. */
  archived: boolean
  /** Words that make a post wait, with commas between them. */
  words: string
}

const heldWords = (typed: string) => typedWords(typed).slice(0, 200)

/** Rules without a title aren't kept. */
export const keptRules = (rules: Rule[]): Rule[] =>
  rules
    .map(({ title, body }) => ({ title: title.trim(), body: body.trim() }))
    .filter(({ title }) => title !== '')
    .slice(0, 10)

export async function loadHeldWords(community: string): Promise<Answer<string>> {
  const rows = backend.from('community_keywords').select('word').eq('community_id', community).order('word')
  return mapAnswer(await ask(rows), (found) => found.map(({ word }) => word).join(', '))
}

/** That the words alone weren't saved. */
export const WORDS_NOT_SAVED = 'words not saved'

type Seen = Partial<Settings>[]
const settingsRow = ({ words: _words, rules, archived: _archived, ...rest }: Partial<Settings>) => ({
  ...rest,
  rules: rules && keptRules(rules),
})

/** Saves what was changed, over what was `seen`: another moderator may have changed the same. */
export async function saveSettings(
  community: string,
  changes: Partial<Settings>,
  seen: Seen,
): Promise<Answer<unknown>> {
  const { words, archived } = changes
  const write = (patch: object) =>
    ask(backend.rpc('update_community', { _cid: community, _patch: { ...patch, archived } }))
  const row = settingsRow(changes)
  const isPlain = Object.values(row).every((value) => value === undefined)
  const answer = isPlain
    ? archived !== undefined && (await write({}))
    : await surely(`community ${community}`, () =>
        callOver('communities', community, row, seen.map(settingsRow), write),
      )
  if (answer && answer.state !== 'ready') return answer
  if (
    words !== undefined &&
    (await surely(`community ${community}`, () => saveWords(community, words, seen))).state !== 'ready'
  ) {
    return failed('refused', WORDS_NOT_SAVED)
  }
  changed('communities')
  return { state: 'ready', value: null }
}

/** Words that another moderator has added meanwhile stay. */
async function saveWords(community: string, words: string, seen: Seen): Promise<Answer<unknown>> {
  const stored = await loadHeldWords(community)
  if (stored.state !== 'ready') return stored
  const before = seen.flatMap((one) => (one.words === undefined ? [] : [heldWords(one.words)]))
  const _words = merged(heldWords(words), before, heldWords(stored.value)) as string[]
  return ask(backend.rpc('set_community_keywords', { _cid: community, _words }))
}

export const addTag = (community: string, id: string, name: string, position: number) =>
  addOnce(
    'community_flairs',
    { id, community_id: community, name: name.trim(), position },
    { tells: ['name'], withdraw: (first) => deleteOne('community_flairs', first), back: ['id', 'name', 'position'] },
  )

export const removeTag = (tag: Tag) => deleteOne('community_flairs', tag.id)
