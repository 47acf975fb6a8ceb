import { type Answer, ask, failed } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { surely } from '@/core/data/last-press'
import { noteMissing } from '@/core/data/missing'
import { callOver } from '@/core/data/write-over'
import { noticing, type Saved, saved } from '../saved'
import {
  checkinConfig,
  type HostCheckin,
  type HostPayload,
  type HostPost,
  type HostSettings,
  type HostTemplate,
  hostPayload,
  settingsOf,
  type TemplateSlug,
  templateConfig,
  validTime,
} from './host-rules'

/** Whether the host posts on this server. */
export async function hostLive(): Promise<boolean> {
  const found = await ask(backend.rpc('host_live'))
  if (found.state === 'missing') noteMissing('the Wendlow host')
  return found.state === 'ready' && found.value === true
}

/** What the server's host can do besides the check in; null while it does nothing at all. */
export type HostDuties = { templates: boolean; posts: Record<HostPost, boolean> }

export async function loadHostDuties(): Promise<HostDuties | null> {
  if (!(await hostLive())) return null
  const [templates, welcome, challenge, board] = await Promise.all([
    knows('bookclub'),
    knows('welcome'),
    knows('challenge'),
    ask(backend.rpc('challenge_board', { _id: '00000000-0000-0000-0000-000000000000' })),
  ])
  return { templates, posts: { welcome, challenge: challenge && board.state !== 'missing' } }
}

async function knows(slug: string): Promise<boolean> {
  const found = await ask(backend.rpc('bot_config_ok', { _slug: slug, _config: {} }))
  if (found.state === 'missing') noteMissing('bot templates')
  return found.state === 'ready' && found.value === true
}

/** What posts of the host are about, by their ids; empty when that can't be read. */
export async function loadHostPayloads(ids: readonly string[]): Promise<Record<string, HostPayload>> {
  if (ids.length === 0) return {}
  const found = await ask(backend.from('circle_messages').select('id, bot_payload').in('id', ids))
  return found.state === 'ready'
    ? Object.fromEntries(found.value.map((row) => [row.id, hostPayload(row.bot_payload)]))
    : {}
}

export async function loadHostSettings(circleId: string): Promise<HostSettings> {
  const { data, error } = await backend
    .from('circle_bot_settings')
    .select('bot_slug, enabled, config')
    .eq('circle_id', circleId)
  if (error) throw error
  return settingsOf(data)
}

/** The duty as the server keeps it. */
type Duty = { enabled: boolean; config: object }

/** What isn't given of a duty stays as it is there. */
const put = (circleId: string, uid: string, slug: string, duty: Partial<Duty>) => {
  const row = { circle_id: circleId, bot_slug: slug, ...(duty as { enabled?: boolean }), updated_by: uid }
  return ask(backend.from('circle_bot_settings').upsert(row, { onConflict: 'circle_id,bot_slug' }))
}

/**
 * Saves what was changed of a duty. What somebody else has set there meanwhile stays, unless it is the same: then it is shown
 * first.
 */
async function putOver(circleId: string, uid: string, slug: string, duty: Duty, seen: readonly Duty[]) {
  const which = { circle_id: circleId, bot_slug: slug }
  const write = (changes: Partial<Duty>) => put(circleId, uid, slug, changes)
  const call = () => callOver('circle_bot_settings', which, duty as never, seen as never, write as never)
  return noticing(await surely(`host ${circleId} ${slug}`, call))
}

const RULES = 'row-level security'
const NO_TIME = 'host:time'
const NO_DAYS = 'host:days'

export const CHECKIN_WORDS = {
  [RULES]: 'Only the owner or an admin can change the check in.',
  [NO_TIME]: 'Pick a time for the check in.',
  [NO_DAYS]: 'Pick at least one day.',
  otherwise: 'Could not save the check in. Check your connection and try again.',
}

/** `seen` begins with the whole as the person knows it. */
export async function saveCheckin(
  circleId: string,
  uid: string,
  value: HostCheckin,
  seen: readonly Partial<HostCheckin>[],
): Promise<Answer<unknown>> {
  if (!validTime(value.time)) return failed('refused', NO_TIME)
  if (value.days.length === 0) return failed('refused', NO_DAYS)
  const dutyOf = (one: Partial<HostCheckin>) => {
    const { enabled, ...rest } = { ...value, ...seen[0], ...one }
    return { enabled, config: checkinConfig(rest as HostCheckin) }
  }
  return putOver(circleId, uid, 'checkin', dutyOf(value), seen.map(dutyOf))
}

export const savePost = async (circleId: string, uid: string, slug: HostPost, enabled: boolean): Promise<Saved> =>
  saved(
    await surely(`host ${circleId} ${slug}`, () => put(circleId, uid, slug, { enabled })),
    "Couldn't change that. Try again.",
  )

export const TEMPLATE_WORDS = {
  [RULES]: 'Only the owner or an admin can change this.',
  [NO_TIME]: 'Pick a time first.',
  otherwise: "Couldn't save that. Check your connection and try again.",
}

export async function saveTemplate(
  circleId: string,
  uid: string,
  slug: TemplateSlug,
  value: HostTemplate,
  seen: readonly Partial<HostTemplate>[],
): Promise<Answer<unknown>> {
  if (!validTime(value.time)) return failed('refused', NO_TIME)
  const dutyOf = (one: Partial<HostTemplate>) => {
    const { enabled, ...rest } = { ...value, ...seen[0], ...one }
    return { enabled, config: templateConfig(slug, { enabled, ...rest }) }
  }
  return putOver(circleId, uid, slug, dutyOf(value), seen.map(dutyOf))
}
