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
  page: PageEcho | null
  photos: PhotoEcho | null
  lines: MindEcho[]
}

export const keyOf = ({ uid, today, withWeek, hidden }: Asked): string =>
  `on-this-day:${uid}:${today}:${withWeek ? 'week' : ''}:${hidden}`

/** After writes to these, something else may come back. */
export const DECIDE: TableName[] = ['journal_entries', 'journal_media', 'day_photos', 'resurface_skips']

let known: Memories | null = null
let written = 0
onChanged((tables) => {
  if (!DECIDE.some((table) => tables.has(table))) return
  known = null
  written += 1
})

/** Today's memories. They stay the same all day unless something is written, so further visits ask for nothing. */
export async function loadMemories(asked: Asked): Promise<Memories> {
  if (known?.key === keyOf(asked)) return known
  const before = written
  const { memories, whole } = await read(asked)
  if (whole && written === before) known = memories
  return memories
}

async function read(asked: Asked): Promise<{ memories: Memories; whole: boolean }> {
  const { uid, today, withWeek, hidden } = asked
  const days = anniversariesFor(today, undefined, withWeek).map(({ date }) => date)
  const [skips, pages, ofDays, echoes] = await Promise.all([
    skippedAmong(uid, days),
    loadPages(uid, days),
    hidden.includes('photo') ? [] : resurfaceablePhotos(uid, days).catch(() => null),
    loadEchoes(uid, days, hidden),
  ])
  // Rather nothing than a day that somebody doesn't want to see again.
  if (!skips || !pages) throw new Error('The earlier days were not read')

  const comesBack = ({ date }: { date: string }) => !skips.skipped.has(date)
  const rough = new Set(pages.flatMap(({ date, mood }) => (moodValence(mood) === 'rough' ? [date] : [])))
  const week = withWeek ? weekAgo(today) : null
  const photos = [
    ...(ofDays ?? []).map(({ id, local_date, path }): PhotoCandidate => ({ id, date: local_date, path, from: 'day' })),
    ...pages.flatMap((page) => page.photos),
  ]
  const showsPhotos = skips.ready && ofDays !== null && !hidden.includes('photo')
  const memories: Memories = {
    key: keyOf(asked),
    page: pickEcho(
      today,
      pages.filter((page) => comesBack(page) && !(page.date === week && rough.has(page.date))),
      withWeek,
    ),
    // No pictures of a hard day.
    photos: showsPhotos
      ? pickPhotoEchoes(
          today,
          photos.filter((photo) => comesBack(photo) && !rough.has(photo.date)),
        )
      : null,
    lines: pickMindEchoes(today, echoes.found.filter(comesBack)),
  }
  return { memories, whole: echoes.whole && ofDays !== null }
}

const MOST_PHOTOS = 40
const NO_PICTURE = /\.(mp4|mov|webm|m4a)(\?|$)/i

/** These days' pages with their photos; null when they can't be read. */
async function loadPages(uid: string, days: string[]): Promise<(OldPage & { photos: PhotoCandidate[] })[] | null> {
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
async function loadEchoes(uid: string, days: string[], hidden: readonly DayKind[]) {
  const sources = joined('echoes').filter(({ kind }) => !hidden.includes(kind))
  const answers = await Promise.allSettled(sources.map(async ({ load }) => load(uid, days)))
  const found = answers.flatMap((answer): Echo[] => (answer.status === 'fulfilled' ? answer.value : []))
  return { found, whole: answers.every(({ status }) => status === 'fulfilled') }
}
