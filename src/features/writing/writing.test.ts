/*
 * Checks the rules for counting words, titles and labels by themselves, then the lists, the lines
 * of a day and the echoes against a database. Each database test makes a person of its own and
 * signs in as them, so its exact counts rest only on rows it has added.
 */
import { backend } from '@/core/data/backend'
import { readDay } from '@/core/day/day-rows'
import { isoDay, shiftDay, timeZone } from '@/core/days'
import { newPerson, operate } from '../../../backend/testing'
import source from './day-source'
import { piecesOf } from './echoes'
import { hasMore, loadOwn, type OwnPiece } from './pieces-store'
import { countWords, derivedTitle, readingMinutes, sharedWithLabel } from './writing-rules'

// A tag becomes a space, hence two words around `<br>`. In 'a < b' no '>' follows, so nothing is
// stripped and the sign counts as a word.
test.each<[string | null, number]>([
  [null, 0],
  [' \n ', 0],
  ['two<br>words', 2],
  ['<p>two</p><p>words</p>', 2],
  ['a < b', 3],
])('%j has %i words', (text, words) => {
  expect(countWords(text)).toBe(words)
})

// Exactly 60 characters stay whole. The 68 of the third row are cut after the first b. The emoji
// takes two units, 60 and 61, so it is left out rather than split.
test.each<[string, string | null]>([
  ['\n \n  Hello there  \nMore', 'Hello there'],
  ['a'.repeat(60), 'a'.repeat(60)],
  [`${'a'.repeat(58)} ${'b'.repeat(9)}`, `${'a'.repeat(58)} b…`],
  [`${'a'.repeat(59)}😀 and on`, `${'a'.repeat(59)}…`],
  ['\n\n', null],
])('a text without a title is called by its first line', (text, title) => {
  expect(derivedTitle(text)).toBe(title)
})

test('a longer text tells how long it takes, and circles are named until there are too many', () => {
  // Under 40 words there is no time to tell. From there it is rounded up at 180 a minute: 181
  // makes 2, and 361 makes 3.
  expect([39, 40, 180, 181, 361].map(readingMinutes)).toEqual([null, 1, 1, 2, 3])
  expect(sharedWithLabel(['Book club', 'Family', 'Runners', 'Work'])).toBe('Shared with Book club, Family and 2 more')
})

test('the longest list is read to its end, and a search finds what was typed, whatever it is', async () => {
  const me = await newPerson()
  await backend.auth.signInWithPassword(me)
  // All rows share one date, so the date alone gives them no order. Only row 7 holds the special
  // signs.
  await operate(
    `insert into writing_pieces (user_id, kind, title, body, local_date)
     select $1, 'poem', 'No. ' || n, case n when 7 then 'Milk* and 5% of _Salt_' else 'Milk' end, '2026-03-01' from generate_series(1, 1050) n`,
    [me.id],
  )
  const pages: OwnPiece[][] = []
  do {
    const answer = await loadOwn(me.id, null, '', pages.length)
    if (answer.state === 'ready') pages.push(answer.value)
  } while (hasMore(pages))
  // Distinct ids are counted: a row that came twice at the edge of two pages, or was skipped
  // there, would make this less than 1050.
  expect(new Set(pages.flat().map(({ id }) => id)).size).toBe(1050)

  const found = async (text: string, kind: string | null = null) => {
    const answer = await loadOwn(me.id, kind, text, 0)
    return answer.state === 'ready' ? answer.value.map(({ title }) => title) : answer
  }
  // Each finds one row only if its signs are taken literally; 'milk*' as a pattern would match
  // them all. Case doesn't count.
  for (const text of ['*', 'milk*', '5%', '_salt', 'NO. 777']) expect(await found(text)).toHaveLength(1)
  // `found` gives back the whole answer when it isn't ready, so an empty list also proves that the
  // odd signs didn't make the request fail.
  expect([await found('*', 'essay'), await found('m*k'), await found('"),(')]).toEqual([[], [], []])
})

test('a day tells of what was written, worked on and shared, and a later one recalls what may come back', async () => {
  const me = await newPerson()
  await backend.auth.signInWithPassword(me)
  await backend.rpc('tell_zone', { _zone: timeZone() })
  const today = isoDay(new Date())
  const { data: circle } = await me.client.rpc('create_circle_v2', { circle_name: 'Readers' }).single<{ id: string }>()
  // `row` is spread last, so it wins over the defaults.
  const add = async (row: Record<string, unknown>) => {
    const whole = { kind: 'essay', body: 'One two.', local_date: today, timezone: timeZone(), ...row }
    const { data } = await me.client.from('writing_pieces').insert(whole).select('id').single().throwOnError()
    return data.id as string
  }
  await add({ title: 'Snow', mood: 'Calm' })
  await add({ kind: 'reflection', title: 'Secret', hard_day: true })
  await add({ kind: 'letter', unsent: true, mood: 'Sad' })
  // Dated 40 days back but changed and shared today. It is therefore told as worked on, with the
  // one word by which it grew, and its title is trimmed.
  const old = await add({ title: ' Rain ', local_date: shiftDay(today, -40) })
  await me.client.from('writing_pieces').update({ body: 'One two three.' }).eq('id', old)
  await me.client.rpc('share_writing_to_circles', { _piece: old, _circles: [circle?.id] }).throwOnError()

  const lines = await readDay(me.id, today, [source])(source)
  // Missing parts are filtered out. The hard-day page and the unsent letter appear without title
  // or mood: neither 'Secret' nor 'Sad' may show.
  expect(lines.map(({ text, detail, mood }) => [text, detail, mood].filter(Boolean).join(' | '))).toEqual([
    'Wrote Snow | 2 words | Calm',
    'Wrote it out',
    'Wrote a letter and kept it',
    'Worked on Rain | 1 word that day',
    'Shared Rain with Readers',
  ])
  // Of today's three pieces only Snow comes back; the other two are closed ones, and Rain belongs
  // to another day.
  expect((await piecesOf(me.id, [today])).map(({ text }) => text)).toEqual(['You wrote Snow'])
})
