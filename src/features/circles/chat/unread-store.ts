import { ask } from '@/core/data/answer'
import { backend, otherTable } from '@/core/data/backend'
import { changed } from '@/core/data/changed'
import { noteMissing } from '@/core/data/missing'
import { mentionsUser } from './mentions'

export type Count = { unread: number; mentions: number }
/** What a member hasn't read in a circle's chat. Messages that stand in no channel count under "". */
export type CircleCounts = Count & { channels: Record<string, Count> }
type Counts = Map<string, CircleCounts>

const NONE: Count = { unread: 0, mentions: 0 }

function add(counts: Counts, circleId: string, channelId: string | null, { unread, mentions }: Count) {
  const circle = counts.get(circleId) ?? { ...NONE, channels: {} }
  const channel = circle.channels[channelId ?? ''] ?? NONE
  counts.set(circleId, {
    unread: circle.unread + unread,
    mentions: circle.mentions + mentions,
    channels: {
      ...circle.channels,
      [channelId ?? '']: { unread: channel.unread + unread, mentions: channel.mentions + mentions },
    },
  })
}

/** Features that this server was found to lack. It isn't asked for them again while the app runs. */
const lacking = { summary: false, channelReads: false }

function lacks(feature: keyof typeof lacking, name: string) {
  lacking[feature] = true
  noteMissing(name)
}

/** The counts of these circles, null when they can't be read, and whether the server counted. */
export async function loadCircleCountsWithSource(
  uid: string,
  circleIds: readonly string[],
): Promise<{ map: Counts | null; fromServer: boolean }> {
  if (!uid || circleIds.length === 0) return { map: new Map(), fromServer: false }
  if (!lacking.summary) {
    const found = await ask(backend.rpc('circle_unread_summary'))
    if (found.state === 'failed') return { map: null, fromServer: false }
    if (found.state === 'ready') {
      const map: Counts = new Map()
      for (const row of found.value) if (circleIds.includes(row.circle_id)) add(map, row.circle_id, row.channel_id, row)
      return { map, fromServer: true }
    }
    lacks('summary', 'circle unread summary')
  }
  return { map: await countHere(uid, circleIds), fromServer: false }
}

export const loadCircleCounts = async (uid: string, circleIds: readonly string[]): Promise<Counts | null> =>
  (await loadCircleCountsWithSource(uid, circleIds)).map

/** An older server lets the phone count, over the newest messages alone. */
async function countHere(uid: string, circleIds: readonly string[]): Promise<Counts | null> {
  const members = await ask(
    backend
      .from('circle_members')
      .select('circle_id, last_read_at, joined_at')
      .eq('user_id', uid)
      .in('circle_id', circleIds),
  )
  if (members.state !== 'ready') return null
  const cursors = new Map(members.value.map((row) => [row.circle_id, row.last_read_at ?? row.joined_at]))
  const [oldest] = [...cursors.values()].sort()
  if (!oldest) return new Map()

  const read = (columns: 'circle_id, content, reply_to_message_id, created_at, channel_id') =>
    backend
      .from('circle_messages')
      .select(columns)
      .in('circle_id', circleIds)
      .is('deleted_at', null)
      .neq('user_id', uid)
      .gt('created_at', oldest)
      .order('created_at', { ascending: false })
      .limit(500)
  const columns = 'circle_id, content, reply_to_message_id, created_at'
  let found = await ask(read(`${columns}, channel_id`))
  if (found.state === 'missing') found = await ask(read(columns as never))
  if (found.state !== 'ready') return null

  const unread = found.value.filter((row) => row.created_at > (cursors.get(row.circle_id) ?? ''))
  const answered = [...new Set(unread.flatMap((row) => row.reply_to_message_id ?? []))].slice(0, 200)
  const [mine, username] = await Promise.all([
    answered.length > 0
      ? ask(backend.from('circle_messages').select('id').in('id', answered).eq('user_id', uid))
      : { state: 'ready' as const, value: [] },
    myUsername(uid),
  ])
  const isMine = new Set(mine.state === 'ready' ? mine.value.map(({ id }) => id) : [])
  const counts: Counts = new Map()
  for (const row of unread) {
    const forMe = mentionsUser(row.content, username) || isMine.has(row.reply_to_message_id ?? '')
    add(counts, row.circle_id, row.channel_id ?? null, { unread: 1, mentions: forMe ? 1 : 0 })
  }
  return counts
}

/** One channel's share. The general channel also holds what stands in none. */
export function channelCount(counts: CircleCounts | null | undefined, channelId: string, isGeneral: boolean): Count {
  const own = counts?.channels[channelId] ?? NONE
  const loose = (isGeneral && counts?.channels['']) || NONE
  return { unread: own.unread + loose.unread, mentions: own.mentions + loose.mentions }
}

/** Up to when somebody has read a circle's chat or one of its channels; the best that is known. */
export async function readCursor(uid: string, circleId: string, channelId?: string | null): Promise<string | null> {
  const member = await ask(
    backend
      .from('circle_members')
      .select('last_read_at, joined_at')
      .match({ circle_id: circleId, user_id: uid })
      .maybeSingle(),
  )
  const joined = (member.state === 'ready' && member.value?.joined_at) || null
  const ofCircle = (member.state === 'ready' && member.value?.last_read_at) || joined
  if (!channelId || lacking.channelReads) return ofCircle

  const read = await ask(
    backend
      .from('circle_channel_reads')
      .select('last_read_at')
      .match({ channel_id: channelId, user_id: uid })
      .maybeSingle(),
  )
  if (read.state === 'missing') lacks('channelReads', 'per channel read cursors')
  if (read.state !== 'ready') return ofCircle
  if (read.value) return read.value.last_read_at

  const channel = await ask(backend.from('circle_channels').select('created_at').eq('id', channelId).maybeSingle())
  const made = channel.state === 'ready' ? channel.value?.created_at : null
  if (!made) return ofCircle
  return joined && Date.parse(joined) > Date.parse(made) ? joined : made
}

/** Marks a circle's chat read up to now, or one of its channels. A failure leaves its count for the next time. */
export async function markCircleRead(uid: string, circleId: string, channelId: string | null): Promise<void> {
  if (!lacking.channelReads) {
    const marked = await ask(backend.rpc('mark_circle_read', { _circle: circleId, _channel: channelId ?? undefined }))
    if (marked.state === 'ready') changed('circle_channel_reads')
    if (marked.state !== 'missing') return
    lacks('channelReads', 'per channel read cursors')
  }
  const now = new Date().toISOString()
  await ask(otherTable('circle_members').update({ last_read_at: now }).match({ circle_id: circleId, user_id: uid }))
}

let known: { uid: string; username: string | null } | null = null

export async function myUsername(uid: string): Promise<string | null> {
  if (known?.uid === uid) return known.username
  const found = await ask(backend.from('users').select('username').eq('id', uid).maybeSingle())
  if (found.state !== 'ready') return null
  known = { uid, username: found.value?.username ?? null }
  return known.username
}
