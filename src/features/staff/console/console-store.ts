import { type Answer, ask, mapAnswer } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { changed } from '@/core/data/changed'
import { surely } from '@/core/data/last-press'

/** How much there is of everything; what the server doesn't tell is missing. */
export type Stats = Partial<Record<'users' | 'entries' | 'thoughts' | 'circles' | 'messages' | 'new_users_7d', number>>

export const loadStats = async (): Promise<Answer<Stats>> =>
  mapAnswer(await ask(backend.rpc('admin_stats')), (told) => (told ?? {}) as Stats)

export type Member = {
  id: string
  username: string
  display_name: string | null
  avatar_url: string | null
  avatar_mark: string | null
  created_at: string
  status: 'restricted' | 'appealed' | null
  counts: { entries: number; thoughts: number; reports: number }
}
export type Members = { people: Member[]; next: number | null }

const PAGE = 50

/** Members by a part of their name, a page at a time. */
export async function loadMembers(search: string, page: number): Promise<Answer<Members>> {
  const asked = { _search: search.trim() || null, _limit: PAGE, _offset: page * PAGE }
  const answer = await ask(backend.rpc('admin_users', asked))
  return mapAnswer(answer, (told) => {
    const { people, next_offset } = told as never as { people: Member[]; next_offset: number | null }
    return { people, next: next_offset }
  })
}

/** Switches a feature off, or raid mode on for a day. */
export async function setConfig(key: string, reason: string): Promise<Answer<unknown>> {
  const value = key === RAID ? { on: true, hours: 24 } : false
  const answer = await surely(`config ${key}`, () =>
    ask(backend.rpc('admin_set_config', { _key: key, _value: value, _reason: reason.trim() })),
  )
  // Without an answer it may be switched all the same.
  changed('moderation_actions')
  return answer
}

export const RAID = 'safety.raid_mode'
export const COC_VERSION = '2026-11-draft'

export async function acceptStaff(): Promise<Answer<unknown>> {
  const answer = await surely('invitation', () => ask(backend.rpc('accept_staff', { _coc_version: COC_VERSION })))
  if (answer.state === 'ready') changed('users')
  return answer
}

/** What whoever helps agrees to. Other rules are another version. */
export const CODE_OF_CONDUCT = [
  'Act on the published guidelines, not on taste, and always give the reason.',
  'Be kind in every notice. Somebody reads it on what may be a bad day.',
  'Never write to a member about a decision in private, and never meet them over it. Everything goes through notices.',
  'What you see here stays in Wendlow.',
  'Open only what you need. Every opening is written down, and others read that.',
  'Step aside where it is about you, or about people close to you or at odds with you. Never answer an appeal against your own decision.',
  'No decisions for money or favours, and no promoting anything with these powers.',
  'When you are unsure, pass the case on. Crises, children at risk and threats are always passed on.',
  'Look after yourself. You may stop at any time, without a reason.',
  'Who breaks these rules leaves the team, at once where it is serious.',
]

/** The switches that are off, and raid mode. */
export type Config = { off: string[]; raid: { on: boolean; until: string | null } }

export async function loadConfig(): Promise<Answer<Config>> {
  return mapAnswer(await ask(backend.rpc('public_config')), (told) => {
    const config = (told ?? {}) as Record<string, unknown>
    const raid = config[RAID] as { on?: unknown; until?: unknown } | undefined
    const until = typeof raid?.until === 'string' ? raid.until : null
    return {
      off: Object.keys(config).filter((key) => config[key] === false),
      // It ends by itself.
      raid: { on: raid?.on === true && (!until || Date.parse(until) > Date.now()), until },
    }
  })
}
