import { newPerson } from '../../../backend/testing'
import { uuidv4 } from '../ids'
import { backend } from './backend'
import { changeFrom, changeList, writeOver } from './write-over'

let me: Awaited<ReturnType<typeof newPerson>>
beforeAll(async () => {
  me = await newPerson()
  await backend.auth.signInWithPassword(me)
})
afterAll(() => backend.auth.stopAutoRefresh())

/** A book on the shelf, and how it stands there. */
async function aBook(words: object) {
  const id = uuidv4()
  const added = await backend.from('library_items').insert({ id, niche: 'books', title: 'Dune', ...words })
  if (added.error) throw added.error
  const stored = async () =>
    (await me.client.from('library_items').select('note, rating, labels').eq('id', id)).data?.[0]
  return { id, stored }
}

test.each<[name: string, sent: object, seen: object[], answer: string, note: string]>([
  ['words that were seen are written over', { note: 'mine' }, [{ note: 'old' }, { note: 'stands' }], 'ready', 'mine'],
  ['words that weren’t stay', { note: 'mine' }, [{ note: 'old' }], 'newer', 'stands'],
  ['where they are the same, only the answer had got lost', { note: 'stands' }, [{ note: 'old' }], 'ready', 'stands'],
  ['what wasn’t changed here may have changed there', { note: 'old', rating: 3 }, [{ note: 'old' }], 'ready', 'stands'],
])('%s', async (_name, sent, seen, answer, note) => {
  const book = await aBook({ note: 'stands' })
  const saved = await writeOver('library_items', book.id, sent, { seen })
  expect(saved.state === 'failed' ? saved.why : saved.state).toBe(answer)
  expect(await book.stored()).toMatchObject({ note, rating: 'rating' in sent ? 3 : null })
})

test('many taps at one moment, on two phones, are all counted', async () => {
  const book = await aBook({ progress: 10, labels: ['slow'] })
  const label = (one: string) => changeList('library_items', book.id, 'labels', (stored) => [...stored, one])
  const page = () =>
    changeFrom('library_items', book.id, ['rating'], ({ rating }) => ({ rating: (rating ?? 0) + 1 }), {
      back: ['rating'],
    })
  const [, , last] = await Promise.all([page(), label('sand'), page(), label('desert'), page()])
  expect(last).toEqual({ state: 'ready', value: { rating: 2 } })
  expect(await book.stored()).toMatchObject({ rating: 3, labels: ['slow', 'sand', 'desert'] })
})

test('a row that isn’t one’s own is gone, and one a day is made where there is none', async () => {
  const other = await newPerson()
  const { data } = await other.client
    .from('library_items')
    .insert({ niche: 'books', title: 'Dune' })
    .select('id')
    .single()
  const gone = { state: 'failed', why: 'gone' }
  expect(await writeOver('library_items', data?.id ?? '', { note: 'x' }, { seen: [{ note: null }] })).toMatchObject(
    gone,
  )

  const day = { user_id: me.id, local_date: '2026-03-01' }
  const write = (feel: number, seen: object[]) =>
    writeOver('skin_checkins', day, { feel }, { seen, anew: { note: 'dry' } })
  const answers = await Promise.all([write(2, [{}]), write(4, [{}])])
  expect(answers.map((answer) => (answer.state === 'failed' ? answer.why : answer.state)).sort()).toEqual([
    'newer',
    'ready',
  ])
})
