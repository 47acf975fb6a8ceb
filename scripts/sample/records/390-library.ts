import { albumId, coverOf, WORKS, type Work } from '../../../backend/functions/catalogues/works.ts'
import { operate } from '../../../backend/testing.ts'
import type { Fill } from '../all-records.ts'
import { dateRows, shiftDay, yearsBefore } from '../dating.ts'
import { insertAll, must, OPEN_BOOK } from '../writing.ts'

const SHELVES = {
  book: 'books',
  anime: 'anime',
  manga: 'manga',
  film: 'film',
  series: 'series',
  podcast: 'podcasts',
  album: 'music',
}
const SOURCES = {
  book: 'openlibrary',
  anime: 'jikan',
  manga: 'jikan',
  film: 'itunes',
  series: 'itunes',
  podcast: 'itunes',
  album: 'musicbrainz',
  page: 'wikipedia',
}

type Shelved = {
  title: string
  status: 'interested' | 'planned' | 'doing' | 'done' | 'dropped'
  /** Its shelf, where its kind doesn't say it. */
  niche?: string
  /** How many days ago it was started and finished. */
  started?: number
  finished?: number
  progress?: number
  rating?: number
  labels?: string[]
  feel_tags?: string[]
  heads_up?: string[]
  note?: string
}

const SHELF: Shelved[] = [
  {
    title: 'Middlemarch',
    status: 'doing',
    started: 24,
    progress: 412,
    labels: ['slow evenings', 'gift from Sara'],
    feel_tags: ['reflective', 'slow'],
    note: 'Everybody in it means well, and look what they do to each other.',
  },
  { title: 'Lanterns on the Slow River', status: 'doing', started: 6, progress: 5, feel_tags: ['comforting'] },
  { title: 'Small Repairs', status: 'doing', started: 40, progress: 31, labels: ['on the bus'] },
  { title: 'Harbour Street, Season 1', status: 'doing', started: 3, progress: 2, heads_up: ['grief'] },
  {
    title: 'The Secret Garden',
    status: 'done',
    started: 75,
    finished: 60,
    progress: 331,
    rating: 5,
    labels: ['again and again'],
    feel_tags: ['comforting', 'hopeful'],
  },
  {
    title: 'The Yellow Wallpaper',
    status: 'done',
    started: 34,
    finished: 33,
    rating: 4,
    feel_tags: ['dark', 'tense'],
    heads_up: ['illness'],
  },
  { title: 'The Book of Tea', status: 'done', started: 20, finished: 12, rating: 4, feel_tags: ['reflective'] },
  {
    title: 'Salt and Paper',
    status: 'done',
    started: 9,
    finished: 9,
    rating: 5,
    feel_tags: ['hopeful'],
    labels: ['with Mina'],
  },
  {
    title: 'The Apprentice of Clouds',
    status: 'done',
    started: 50,
    finished: 42,
    rating: 5,
    feel_tags: ['comforting', 'funny'],
  },
  { title: 'Songs for a Kitchen', status: 'done', started: 16, finished: 16, rating: 4 },
  { title: 'Persuasion', status: 'done', started: 380, finished: 365, rating: 5 },
  {
    title: 'Meditations',
    niche: 'philosophy',
    status: 'doing',
    started: 90,
    progress: 61,
    labels: ['one page a morning'],
  },
  { title: 'Letters from a Stoic', niche: 'philosophy', status: 'planned' },
  { title: 'Goblin Market', niche: 'poetry', status: 'interested' },
  { title: 'Leaves of Grass', niche: 'poetry', status: 'dropped', started: 70 },
  { title: 'Jane Eyre', status: 'planned', labels: ['gift from Sara'] },
  { title: 'Walden', status: 'interested' },
  { title: 'Two Weeks in October', status: 'planned' },
  { title: 'The Long Way Down to Breakfast', status: 'interested' },
  { title: 'Nine Bowls of Soup', status: 'planned' },
  { title: 'Low Tide / High Tide', status: 'interested' },
  { title: 'Chess', niche: 'games', status: 'doing', started: 120 },
  { title: 'The Great Wave off Kanagawa', niche: 'art', status: 'interested' },
  { title: 'Ammi’s lentil soup', niche: 'recipes', status: 'done', finished: 5, started: 5, rating: 5 },
]
const UP_NEXT = ['Jane Eyre', 'Two Weeks in October', 'Nine Bowls of Soup']

const QUOTES: [title: string, daysAgo: number, body: string, location: string | null, mood: string | null][] = [
  [
    'Middlemarch',
    4,
    'What do we live for, if it is not to make life less difficult to each other?',
    'chapter 72',
    'thinking',
  ],
  ['The Secret Garden', 61, 'If you look the right way, you can see that the whole world is a garden.', null, 'happy'],
  [
    'Meditations',
    18,
    'Very little is needed to make a happy life; it is all within yourself, in your way of thinking.',
    'book 7',
    'calm',
  ],
]
const THOUGHTS: [title: string, daysAgo: number, body: string, mood: string | null][] = [
  ['Middlemarch', 11, 'Dorothea again. I want to shake her and then make her tea.', 'thinking'],
  ['Middlemarch', 2, 'Two chapters in the bath. The water was cold by the end.', 'calm'],
  ['Salt and Paper', 9, 'Mina cried, I pretended not to.', 'loved'],
]

/** Half a dozen shelves in use: things in the middle, finished ones, what comes next, thoughts and kept lines. */
export const fill: Fill = async (me, days) => {
  const user_id = me.id
  const today = days.at(-1) ?? ''
  const dayOf = (ago?: number) => {
    if (ago === undefined) return null
    return ago === 365 ? yearsBefore(today, 1) : shiftDay(today, -ago)
  }

  // Another sample person at the same backend gets other ids.
  const { supabaseUrl } = me.client as unknown as { supabaseUrl: string }
  const taken = await operate('select from library_items where id = $1', [OPEN_BOOK], supabaseUrl)
  const ids = taken.length === 0 ? OPEN_BOOK : me.id
  const items = SHELF.map(({ title, status, niche, started, finished, ...more }, at) => {
    const work = WORKS.find((candidate) => candidate.title === title)
    return {
      id: ids.slice(0, -2) + String(at + 1).padStart(2, '0'),
      user_id,
      niche: niche ?? SHELVES[work?.kind as keyof typeof SHELVES],
      title,
      status,
      started_on: dayOf(started),
      finished_on: dayOf(finished),
      labels: [],
      feel_tags: [],
      heads_up: [],
      progress: null,
      rating: null,
      note: null,
      ...foundAs(work),
      ...more,
    }
  })
  await insertAll(me, 'library_items', items)
  const idOf = (title: string) => items.find((item) => item.title === title)?.id

  await insertAll(
    me,
    'library_events',
    SHELF.flatMap(({ title, status, started, finished }) => {
      const event = { user_id, item_id: idOf(title) }
      const added = {
        ...event,
        local_date: dayOf(started ?? 14),
        from_status: null,
        to_status: started ? 'doing' : status,
      }
      if (status !== 'done' && status !== 'dropped') return [added]
      return [added, { ...event, local_date: dayOf(finished ?? 55), from_status: 'doing', to_status: status }]
    }),
  )
  await insertAll(
    me,
    'library_quotes',
    QUOTES.map(([title, ago, body, location, mood]) => ({
      user_id,
      item_id: idOf(title),
      local_date: dayOf(ago),
      body,
      location,
      mood,
    })),
  )
  await insertAll(
    me,
    'library_notes',
    THOUGHTS.map(([title, ago, body, mood]) => ({ user_id, item_id: idOf(title), local_date: dayOf(ago), body, mood })),
  )
  const moment = { user_id, kind: 'up_next', local_date: dayOf(1), detail: null }
  await insertAll(me, 'library_moments', [{ ...moment, item_id: idOf('Jane Eyre') }])
  must(await me.client.rpc('library_set_up_next', { _ids: UP_NEXT.map(idOf) }))

  const evening = "local_date + interval '19 hours'"
  for (const table of ['library_events', 'library_quotes', 'library_notes', 'library_moments'])
    await dateRows(me, table, evening)
}

function foundAs(work: Work | undefined): object {
  if (!work)
    return {
      creator: null,
      year: null,
      cover_url: null,
      external_source: null,
      external_id: null,
      progress_total: null,
    }
  const ids = { book: `/works/OL${work.id}W`, album: albumId(work) } as Partial<Record<Work['kind'], string>>
  return {
    creator: work.creator,
    year: work.kind === 'page' ? null : work.year,
    cover_url: coverOf(work),
    external_source: SOURCES[work.kind],
    external_id: ids[work.kind] ?? `${work.id}`,
    progress_total: work.total ?? null,
  }
}
