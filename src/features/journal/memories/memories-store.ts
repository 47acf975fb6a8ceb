import { ask } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { onChanged, type TableName } from '@/core/data/changed'
import type { DayKind } from '@/core/day/day-lines'
import { htmlToPreview } from '@/core/day/diary-text'
import { type Echo, joined } from '@/core/joins'
import { moodValence } from '@/features/moods/mood-rules'
import { resurfaceablePhotos, skippedAmong } from '../photos/day-photos-store'
import { anniversariesFor, weekAgo } from './anniversaries'
import {
  type MindEcho,
  type OldPage,
  type PageEcho,
  type PhotoCandidate,
  type PhotoEcho,
  pickEcho,
  pickMindEchoes,
  pickPhotoEchoes,
} from './echo-rules'

/** What may come back for whom, and on which day. */
export type Asked = { uid: string; today: string; withWeek: boolean; hidden: readonly DayKind[] }

export type Memories = {
  /** Whose and which day's these are: the phone may have kept another day's. */
  key: string
  /** When the diary was asked; missing in older copies. */
  read?: number
  page: PageEcho | null
  photos: PhotoEcho | null
  lines: MindEcho[]
}

export const keyOf = ({ uid, today, withWeek, hidden }: Asked): string =>
  `on-this-day:${uid}:${today}:${withWeek ? 'week' : ''}:${hidden}`

/** After writes to these, something else may come back. */
export const DECIDE: TableName[] = [
  'journal_entries',
  'journal_media',
  'day_photos',
  'resurface_skips',
  ...joined('echoes').flatMap(({ tables }) => tables),
]

/** What these days hold, whatever of it may come back: what is hidden is known a moment later. */
type Days = {
  read: number
  pages: PageWithPhotos[]
  /** Null: they can't be read. */
  photos: PhotoCandidate[] | null
  skips: { skipped: ReadonlySet<string>; ready: boolean }
  echoes: Echo[]
  /** Nothing is missing. */
  whole: boolean
}
type PageWithPhotos = OldPage & { photos: PhotoCandidate[] }

let known: { of: string; at: number; days: Promise<Days> } | null = null
onChanged((tables) => {
  if (DECIDE.some((table) => tables.has(table))) known = null
})

/** A day that hurts may have been taken out on another phone. */
const FRESH_MS = 5 * 60_000

/** They mostly stay the same all day, so that the next visits ask for nothing. */
function daysFor(uid: string, today: string): Promise<Days> {
  const of = `${uid} ${today}`
  if (known?.of === of && Date.now() - known.at < FRESH_MS) return known.days
  const asked = { of, at: Date.now(), days: read(uid, today) }
  known = asked
  const forget = () => {
    if (known === asked) known = null
  }
  asked.days.then(({ whole }) => whole || forget(), forget)
  return asked.days
}

async function read(uid: string, today: string): Promise<Days> {
  const asked = Date.now()
  const dates = anniversariesFor(today, undefined, true).map(({ date }) => date)
  const [skips, pages, photos, echoes] = await Promise.all([
    skippedAmong(uid, dates),
    loadPages(uid, dates),
    resurfaceablePhotos(uid, dates).catch(() => null),
    loadEchoes(uid, dates),
  ])
  // Rather nothing than a day that somebody doesn't want to see again.
  if (!skips || !pages) throw new Error('The earlier days were not read')
  return {
    read: asked,
    pages,
    photos: photos?.map(({ id, local_date, path }) => ({ id, date: local_date, path, from: 'day' })) ?? null,
    skips,
    echoes: echoes.found,
    whole: echoes.whole && photos !== null,
  }
}

/** Today's memories. */
export async function loadMemories(asked: Asked): Promise<Memories> {
  const { uid, today, withWeek, hidden } = asked
  const { read, pages, photos, skips, echoes } = await daysFor(uid, today)
  const comesBack = ({ date }: { date: string }) => !skips.skipped.has(date)
  const rough = new Set(pages.flatMap(({ date, mood }) => (moodValence(mood) === 'rough' ? [date] : [])))
  const week = withWeek ? weekAgo(today) : null
  const showsPhotos = skips.ready && photos !== null && !hidden.includes('photo')
  return {
    key: keyOf(asked),
    read,
    page: pickEcho(
      today,
      pages.filter((page) => comesBack(page) && !(page.date === week && rough.has(page.date))),
      withWeek,
    ),
    // No pictures of a hard day.
    photos: showsPhotos
      ? pickPhotoEchoes(
          today,
          [...photos, ...pages.flatMap((page) => page.photos)].filter(
            (photo) => comesBack(photo) && !rough.has(photo.date),
          ),
        )
      : null,
    lines: pickMindEchoes(
      today,
      echoes.filter((echo) => comesBack(echo) && !hidden.includes(echo.kind)),
    ),
  }
}

const MOST_PHOTOS = 40
const NO_PICTURE = /\.(mp4|mov|webm|m4a)(\?|$)/i

/** These days' pages with their photos; null when they can't be read. */
async function loadPages(uid: string, days: string[]): Promise<PageWithPhotos[] | null> {
  const answer = await ask(
    backend
      .from('journal_entries')
      .select('id, date, content, mood, journal_media(id, url)')
      .eq('user_id', uid)
      .in('date', days)
      .order('sort_order', { referencedTable: 'journal_media' })
      .limit(MOST_PHOTOS, { referencedTable: 'journal_media' }),
  )
  if (answer.state !== 'ready') return null
  return answer.value.map(({ id, date, content, mood, journal_media }) => ({
    id,
    date,
    mood,
    text: htmlToPreview(content),
    photos: journal_media
      .filter(({ url }) => url && !NO_PICTURE.test(url))
      .map((photo) => ({ id: photo.id, date, path: photo.url, from: 'diary' })),
  }))
}

/** What other features recall. One that fails takes no other's lines. */
async function loadEchoes(uid: string, days: string[]) {
  const answers = await Promise.allSettled(joined('echoes').map(async ({ load }) => load(uid, days)))
  const found = answers.flatMap((answer): Echo[] => (answer.status === 'fulfilled' ? answer.value : []))
  return { found, whole: answers.every(({ status }) => status === 'fulfilled') }
}
