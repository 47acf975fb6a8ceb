import { backend } from '@/core/data/backend'
import { readDay } from '@/core/day/day-rows'
import { newPerson } from '../../../backend/testing'
import source from './day-source'
import { finishesOf } from './finishes-store'

const day = '2025-03-01'

test("a day tells of the library's moves, thoughts, lines and moments, and a year later of what was finished", async () => {
  const me = await newPerson()
  await backend.auth.signInWithPassword(me)
  const add = async (table: string, row: Record<string, unknown>) => {
    const { data } = await me.client.from(table).insert(row).select('id').single().throwOnError()
    return data?.id as string
  }
  const dune = await add('library_items', { niche: 'books', title: 'Dune', finished_on: day })
  const emma = await add('library_items', { niche: 'books', title: 'Emma', finished_on: '2025-02-01' })
  const of = { item_id: dune, local_date: day }
  await add('library_events', { ...of, to_status: 'done' })
  await add('library_events', { ...of, item_id: emma, to_status: 'done' })
  await add('library_events', { ...of, local_date: '2025-02-28', to_status: 'doing' })
  await add('library_notes', { ...of, body: 'So\n much  sand', mood: 'calm' })
  await add('library_quotes', { ...of, body: 'Fear is the mind-killer' })
  await add('library_moments', { ...of, kind: 'halfway' })
  await add('library_moments', { ...of, kind: 'feel_tag' })
  await add('library_moments', { ...of, kind: 'feel_tag', detail: 'slow' })

  const lines = await readDay(me.id, day, [source])(source)
  expect(lines.map(({ text, detail, mood }) => [text, detail, mood].filter(Boolean).join(' | '))).toEqual([
    'Finished Dune',
    'Finished Emma',
    'Wrote a note on Dune | So much sand | calm',
    'Kept a line from Dune | Fear is the mind-killer',
    'Halfway through Dune',
    'Tagged Dune slow',
  ])
  expect(lines[1]?.href).toBe(`/library/${emma}`)

  const echoes = await finishesOf(me.id, [day, '2024-03-01'])
  // What both places tell of has the same id, so that it is told once.
  expect(new Set(echoes.map(({ id, text }) => `${text} ${id}`))).toEqual(
    new Set([`You finished Dune ${dune}:${day}`, `You finished Emma ${emma}:${day}`]),
  )
})
