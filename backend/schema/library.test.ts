/*
 * Checks the library: the short list of what comes next, the kept lines that return day by day,
 * and what others could learn from shared figures. Items are put in through their owner's client
 * and the results read back through it, so ownership is tested along the way. Where a test needs
 * many people, `operate` creates them and their shelves in bulk.
 */
import { randomUUID } from 'node:crypto'
import { newPerson, operate, type Person } from '../testing'

const day = '2026-03-01'
/**
 * The id is made here, so it is known without reading the row back, and a test can give another
 * person's item the same one. A failed insert throws, because a missing item would otherwise
 * surface later as a puzzling result.
 */
const shelve = async (person: Person, title: string, more: Record<string, unknown> = {}) => {
  const id = randomUUID()
  const { error } = await person.client.from('library_items').insert({ id, niche: 'books', title, ...more })
  if (error) throw new Error(error.message)
  return id
}
/**
 * Gives the titles in their order as one string, such as `C,A`, and an empty string when nothing
 * is lined up.
 */
const upNext = async (person: Person) =>
  (
    (await person.client.from('library_items').select('title').not('up_next_pos', 'is', null).order('up_next_pos'))
      .data ?? []
  )
    .map(({ title }) => title)
    .join()

test('what comes next holds five things of one’s own, in their order, and two phones lose none', async () => {
  const [ann, eve] = await Promise.all([newPerson(), newPerson()])
  const [a, b, c] = [await shelve(ann, 'A'), await shelve(ann, 'B'), await shelve(ann, 'C')]
  const foreign = await shelve(eve, 'E')
  const set = (_ids: string[]) => ann.client.rpc('library_set_up_next', { _ids })
  await set([c, foreign, a, c])
  // Of the four ids sent, eve's is dropped and the second `c` ignored, which leaves C and A in the
  // order they were given.
  expect(await upNext(ann)).toBe('C,A')
  const before = (await ann.client.from('library_items').select('updated_at').eq('id', c).single()).data
  const both = await Promise.all([set([c, b, a]), set([c, b, a])])
  expect(both.map(({ error }) => error)).toEqual([null, null])
  expect(await upNext(ann)).toBe('C,B,A')
  // C stood first before and stands first still, so its row must not be touched; a needless write
  // would move `updated_at`.
  expect((await ann.client.from('library_items').select('updated_at').eq('id', c).single()).data).toEqual(before)
  // Six ids are too many even though they name only three items, so the length is judged before
  // repeats are dropped.
  expect((await set([a, b, c, a, b, c])).error?.message).toContain('up_next_full')
  expect(await upNext(eve)).toBe('')
  await set([])
  expect(await upNext(ann)).toBe('')
})

test('kept lines come back one a day or three, never a muted one, and no heavy one on a hard day', async () => {
  const ann = await newPerson()
  const [light, heavy] = [await shelve(ann, 'Light'), await shelve(ann, 'Heavy', { heads_up: ['grief'] })]
  // Gives the line for the fixed day, or undefined when there is none to show. The function
  // returns rows, hence the first of them.
  const line = async (more = {}) => (await ann.client.rpc('library_line', { _today: day, ...more })).data?.[0]
  expect(await line()).toBeUndefined()
  await ann.client.from('library_quotes').insert([
    { item_id: light, body: ' one ', local_date: day },
    { item_id: light, body: 'two', local_date: day, mood: 'happy' },
    { item_id: heavy, body: 'three', local_date: day },
    { item_id: light, body: 'four', local_date: day, mood: 'down' },
  ])
  // On a hard day only "one" and "two" qualify: "three" belongs to an item with a heads-up, and
  // "four" was kept in a low mood.
  const first = await line({ _hard: true })
  expect(['one', 'two']).toContain(first?.body)
  const both = await Promise.all([line(), line({ _hard: true })])
  // The day's line is settled by the first call. Asking again gives the same one, also when two
  // calls come at once and with different flags.
  expect(both.map((one) => one?.id)).toEqual([first?.id, first?.id])
  const second = await line({ _hard: true, _another: true })
  expect([first?.body, second?.body].sort()).toEqual(['one', 'two'])
  expect(second?.more).toBe(false)
  await ann.client.from('library_resurface').upsert({ kind: 'quote', ref_id: second?.id ?? '', muted: true })
  // Muting the line now on show makes room for another, and without the hard flag that is one of
  // the heavier two. It is the third of the day, so `more` is false and asking for another gives
  // nothing, though one line has not been seen.
  const third = await line()
  expect(['three', 'four']).toContain(third?.body)
  expect(third?.more).toBe(false)
  expect(await line({ _another: true })).toBeUndefined()
  expect(await line({ _hard: true })).toBeUndefined()
})

test('nobody learns who reads what, nor puts a sentence before others', async () => {
  const ann = await newPerson()
  const mates = await operate<{ id: string }>(
    `insert into auth.users (email) select gen_random_uuid() || '@example.com' from generate_series(1, 10) returning id`,
  )
  // The title holds `%` and `_`, which are wildcards in a LIKE pattern, so that the suggestions
  // can be tested for taking them literally.
  const [circle, title, book] = [randomUUID(), `100% _ours ${randomUUID()}`, randomUUID()]
  await operate(
    `insert into circles (id, name, join_code) values ($1::uuid, 'Readers', upper(left($1::uuid::text, 8)))`,
    [circle],
  )
  // The circle has ann and the first six of the ten, so the other four count for title suggestions
  // but not for the overlap.
  await operate('insert into circle_members (circle_id, user_id) select $1, unnest($2::uuid[])', [
    circle,
    [ann.id, ...mates.slice(0, 6).map(({ id }) => id)],
  ])
  /** Some of them take a book from the catalogue. */
  const take = (from: number, to: number, niche = 'books') =>
    operate(
      `insert into library_items (user_id, niche, title, external_source, external_id) select unnest($1::uuid[]), $2, $3, 'openlibrary', $4`,
      [mates.slice(from, to).map(({ id }) => id), niche, title, book],
    )
  const suggested = async (_prefix: string) =>
    (await ann.client.rpc('library_title_suggestions', { _niche: 'books', _prefix })).data?.map(
      (row: { title: string }) => row.title,
    )
  const shared = async () => (await ann.client.rpc('niche_overlap')).data?.map((row: { niche: string }) => row.niche)
  await shelve(ann, 'Mine')
  await shelve(ann, 'Own', { niche: 'my_therapy' })
  await take(0, 4, 'my_therapy')
  await take(0, 3)
  // Three others with books are too few, and `my_therapy` stays out even with four. The fourth
  // reader of books brings that niche in.
  expect(await shared()).toEqual([])
  await take(3, 4)
  expect(await shared()).toEqual(['books'])
  // Blocked one after another, they would tell who has it.
  await ann.client.from('blocks').insert({ blocked_id: mates[0]?.id })
  // The blocked person is still counted. Dropping to three would make `books` vanish, and its
  // vanishing would show that this very person has it.
  expect(await shared()).toEqual(['books'])
  await take(4, 9)
  // Where nearly all have it, the last one's shelf would show.
  expect([await shared(), await suggested('100% _')]).toEqual([[], []])
  await take(9, 10)
  // The tenth owner brings the title in. `%%` finds nothing, as it is looked for as plain
  // characters at the start of a title.
  expect([await suggested('100% _'), await suggested('%%')]).toEqual([[title], []])
})

test('an id that can be worked out tells nobody whether a book is there, and can’t be taken from its owner', async () => {
  const [ann, eve] = await Promise.all([newPerson(), newPerson()])
  const id = await shelve(ann, 'Sula')
  const event = { id: randomUUID(), item_id: id, local_date: day, to_status: 'done' }
  const moment = { id: randomUUID(), item_id: id, local_date: day, kind: 'up_next' }
  const tries = async ({ client }: Person) => [
    (await client.from('library_events').insert(event)).error,
    (await client.from('library_moments').insert(moment)).error,
  ]
  expect(await tries(ann)).toEqual([null, null])
  // Eve can use the id of ann's book without a clash. A duplicate error here would tell her that
  // the book is on somebody's shelf.
  expect((await eve.client.from('library_items').insert({ id, niche: 'books', title: 'Sula' })).error).toBeNull()
  expect(await tries(eve)).toEqual([null, null])
  // Both now have an event with the same id, yet ann reads exactly one, her own.
  expect((await ann.client.from('library_events').select('id, library_items(title)')).data).toHaveLength(1)
})
