import type { IconName } from '@/core/icon-name'
import { joined } from '@/core/joins'
import { type Notice, type NoticeType, noticePath } from '@/core/notices'

export type { Notice as NotificationItem }

const typeOf = (type: string): NoticeType | undefined =>
  joined('notices').find((types) => Object.hasOwn(types, type))?.[type]

export const iconOf = (type: string): IconName => typeOf(type)?.icon ?? 'notifications'

/** Whether all of its words are shown, however many. */
export const isUncut = (type: string): boolean => typeOf(type)?.uncut === true

const text = (value: unknown): string | null => (typeof value === 'string' && value !== '' ? value : null)

/** The path that a tap opens, whether or not the app has it yet. */
export function targetFor(item: Notice): string | null {
  const { type, metadata } = item
  const { target = () => null, targetFirst } = typeOf(type) ?? {}
  const first = targetFirst ? target(item) : null
  if (first) return first

  const url = text(metadata.url)
  // Two slashes would begin the address of another site.
  if (url && /^\/(?![/\\])/.test(url) && url !== '/notifications') return url

  const isEntry = metadata.kind === 'diary_published' || metadata.source === 'entry_reaction'
  return noticePath('entry', text(metadata.entry_id) ?? (isEntry ? item.targetId : null)) ?? target(item)
}

/** The decision about this person that a notice tells of, where they may ask for a second look at it. */
export function appealTarget({ type, metadata }: Notice): { type: string; id: string } | null {
  const pause = text(metadata.restriction_id)
  if (type === 'restriction_notice' && pause && metadata.kind !== 'lifted') return { type: 'restriction', id: pause }
  const [removed, id] = [text(metadata.target_type), text(metadata.target_id)]
  return type === 'moderation_notice' && metadata.kind === 'removed' && removed && id ? { type: removed, id } : null
}

/** What a notice says after its actor's name, which is printed before it where there is one. */
export function sentenceOf(item: Notice, now: Date): string {
  const { words = 'sent you a notification', whole, sentence } = typeOf(item.type) ?? {}
  const said =
    withoutName(item.summary?.trim() ?? '', item.actorName) || (item.actorName || whole ? words : `Someone ${words}`)
  return sentence ? sentence(item, said, now) : said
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
