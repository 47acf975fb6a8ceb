import { excerpt, within } from '@/core/cut-text'
import type { DayItem } from '@/core/day/day-lines'
import type { DaySource } from '@/core/day/day-source'
import { createdDay } from '@/core/days'
import { checkinSentence } from './checkin-rules'
import { feelFace } from './skin-words'

type Rows = {
  skin_checkins?: {
    id: string
    feel: number
    tags: string[]
    factors: string[]
    note: string | null
    created_at: string
  }[]
  skin_photos?: { id: string; created_at: string }[]
  skin_products?: { id: string; name: string; opened_on: string | null; patch_started_on: string | null }[]
}

/** What was added on another day has no time of this one. */
const timeOn = (day: string, at: string | undefined) => (at && createdDay(at) === day ? at : null)

/** How the skin felt on a day, the photos of it, and what was opened or tried first. */
export default {
  key: 'skin',
  kind: 'routine',
  rows: {
    skin_checkins: {
      columns: 'id, feel, tags, factors, note, created_at',
      where: (day) => [['local_date', 'eq', day]],
    },
    skin_photos: {
      columns: 'id, created_at',
      where: (day) => [['local_date', 'eq', day]],
      order: 'created_at',
    },
    skin_products: {
      columns: 'id, name, opened_on, patch_started_on',
      where: (day) => [['', 'or', `opened_on.eq.${day},patch_started_on.eq.${day}`]],
      order: 'created_at',
    },
  },
  lines: ({ skin_checkins = [], skin_photos = [], skin_products = [] }: Rows, day) => {
    const line = (words: Omit<DayItem, 'kind'>): DayItem => ({ kind: 'routine', ...words })
    const checkins = skin_checkins.map(({ id, feel, tags, factors, note, created_at }) => {
      const around = factors.slice(0, 3).map(within).join(', ').toLowerCase()
      return line({
        id: `skin:${id}`,
        at: timeOn(day, created_at),
        emoji: feelFace(feel) ?? '🙂',
        text: checkinSentence(feel, tags),
        // Once the day is over, this is where its words can be read.
        detail: [around && `Around it: ${around}`, excerpt(note)].filter(Boolean).join(' · ') || null,
        href: '/skincare',
      })
    })
    const photos = skin_photos.slice(0, 1).map(() =>
      line({
        id: `skin-photos:${day}`,
        at: timeOn(day, skin_photos.at(-1)?.created_at),
        emoji: '📷',
        text: skin_photos.length === 1 ? 'Took a skin photo' : `Took ${skin_photos.length} skin photos`,
        detail: 'Private, only you can see them',
        href: '/skincare-photos',
      }),
    )
    const products = skin_products.flatMap(({ id, name, opened_on, patch_started_on }) => {
      const of = (key: string, emoji: string, text: string) =>
        line({ id: `${key}:${id}`, at: null, emoji, text, href: `/skincare-product?id=${id}` })
      return [
        ...(opened_on === day ? [of('skin-open', '🧴', `Opened ${name}`)] : []),
        ...(patch_started_on === day ? [of('skin-test', '🩹', `Started a test spot with ${name}`)] : []),
      ]
    })
    return [...checkins, ...photos, ...products]
  },
} satisfies DaySource
