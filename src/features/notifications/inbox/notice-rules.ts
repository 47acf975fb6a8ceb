import { arrivalLabel } from '@/features/letters/arrival-label'
import type { IconName } from '@/ui/icon'

/** What the server wrote down for a person to hear of. */
export type NotificationItem = {
  id: string
  actorId: string | null
  actorName: string | null
  actorUsername: string | null
  actorAvatarUrl: string | null
  actorMark: string | null
  type: string
  targetType: string | null
  targetId: string | null
  summary: string | null
  metadata: Record<string, unknown>
  isRead: boolean
  createdAt: string | null
}

const ICONS: Record<string, IconName> = {
  post_liked: 'heart',
  comment_liked: 'heart',
  post_commented: 'chatbubble-ellipses',
  comment_replied: 'arrow-undo',
  followed: 'person-add',
  message_received: 'paper-plane',
  streak_reminder: 'flame',
  streak_milestone: 'flame',
  mutual_streak_partner_logged: 'flame',
  mutual_streak_broken: 'flame',
  plan_task_due: 'checkbox',
  team_task_assigned: 'checkbox',
  team_task_completed: 'checkbox',
  team_check_in_due: 'people',
  match_found: 'people',
  group_invite: 'people',
  team_milestone_hit: 'trophy',
  group_challenge_started: 'trophy',
  badge_earned: 'ribbon',
  letter_posted: 'mail',
  friend_request: 'person-add',
  friend_accepted: 'person-add',
  moderation_notice: 'shield',
  community_removed: 'shield',
  restriction_notice: 'pause-circle',
  safety_alert: 'heart-outline',
  community_reply: 'chatbubbles',
  community_post: 'people-circle',
}

export const iconOf = (type: string): IconName => (Object.hasOwn(ICONS, type) && ICONS[type]) || 'notifications'

const text = (value: unknown): string | null => (typeof value === 'string' && value !== '' ? value : null)

/** A path with an id in it that came from outside. */
const pathTo = (folder: string, id: string | null) => id && `/${folder}/${encodeURIComponent(id)}`

/** The path that a tap opens, whether or not the app has it yet. */
export function targetFor(item: NotificationItem): string | null {
  const { type, actorUsername, metadata } = item
  const profile = pathTo('u', actorUsername)
  if (profile && (type === 'friend_request' || type === 'friend_accepted')) return profile

  const url = text(metadata.url)
  // Two slashes would begin the address of another site.
  if (url && /^\/(?![/\\])/.test(url) && url !== '/notifications') return url

  const isEntry = metadata.kind === 'diary_published' || metadata.source === 'entry_reaction'
  const entry = pathTo('entry', text(metadata.entry_id) ?? (isEntry ? text(item.targetId) : null))
  return entry ?? targetByType(item, profile)
}

function targetByType(item: NotificationItem, profile: string | null): string | null {
  const { metadata } = item
  switch (item.type) {
    case 'post_liked':
    case 'post_commented':
    case 'comment_replied':
      return item.targetType === 'post' ? pathTo('entry', text(item.targetId)) : null
    case 'followed':
      return profile
    case 'message_received':
      return chatWith(item)
    case 'mutual_streak_partner_logged':
    case 'mutual_streak_broken':
      return '/streaks'
    case 'group_invite':
    case 'group_challenge_started':
      return pathTo('team', text(metadata.vision_id)) ?? pathTo('circle', text(metadata.circle_id))
    default:
      return null
  }
}

function chatWith({ metadata, actorId, actorName, actorUsername }: NotificationItem): string | null {
  const chat = pathTo('chat', text(metadata.conversation_id))
  const who = [
    ['kind', 'dm'],
    ['title', actorName ?? 'Chat'],
    ['peerId', actorId ?? ''],
    ['username', actorUsername ?? ''],
  ]
  return chat && `${chat}?${who.map(([key, value = '']) => `${key}=${encodeURIComponent(value)}`).join('&')}`
}

/** The decision about this person that a notice tells of, where they may ask for a second look at it. */
export function appealTarget({ type, metadata }: NotificationItem): { type: string; id: string } | null {
  const pause = text(metadata.restriction_id)
  if (type === 'restriction_notice' && pause && metadata.kind !== 'lifted') return { type: 'restriction', id: pause }
  const [removed, id] = [text(metadata.target_type), text(metadata.target_id)]
  return type === 'moderation_notice' && metadata.kind === 'removed' && removed && id ? { type: removed, id } : null
}

const WORDS: Record<string, string> = {
  post_liked: 'reacted to your entry',
  comment_liked: 'liked your comment',
  post_commented: 'commented on your entry',
  comment_replied: 'replied to your comment',
  followed: 'started following you',
  message_received: 'sent you a message',
  letter_posted: 'posted you a letter',
}

/** What a notice says after its actor's name, which is printed before it where there is one. */
export function sentenceOf(item: NotificationItem, now: Date): string {
  const { type, actorName, metadata } = item
  const said = withoutName(item.summary?.trim() ?? '', actorName)
  if (type === 'letter_posted' && metadata.kind === 'letter_arrived') {
    return actorName ? 'wrote to you, and the letter has arrived.' : said || 'A letter has arrived.'
  }
  const sentence = said || wordsFor(type, actorName)
  const deliverAt = type === 'letter_posted' ? text(metadata.deliver_at) : null
  if (deliverAt === null) return sentence
  const label = arrivalLabel(deliverAt, now)
  return `${sentence.replace(/\.$/, '')}. ${label === 'delivered' ? 'It has arrived' : `It arrives ${label}`}.`
}

function wordsFor(type: string, actorName: string | null): string {
  if (type === 'badge_earned') return 'You earned a new badge'
  const words = (Object.hasOwn(WORDS, type) && WORDS[type]) || 'sent you a notification'
  return actorName ? words : `Someone ${words}`
}

function withoutName(summary: string, name: string | null): string {
  const begins = name !== null && summary.toLowerCase().startsWith(`${name.toLowerCase()} `)
  return begins ? summary.slice(name.length + 1).trimStart() : summary
}

const AGES: [unit: string, minutes: number][] = [
  ['w', 7 * 24 * 60],
  ['d', 24 * 60],
  ['h', 60],
  ['m', 1],
]

/** "now", "5m", "3h", "2d" or "6w". */
export function ageOf(createdAt: string | null, now: number): string {
  const minutes = createdAt ? (now - Date.parse(createdAt)) / 60_000 : Number.NaN
  if (Number.isNaN(minutes)) return ''
  const age = AGES.find(([, unit]) => minutes >= unit)
  return age ? `${Math.floor(minutes / age[1])}${age[0]}` : 'now'
}
