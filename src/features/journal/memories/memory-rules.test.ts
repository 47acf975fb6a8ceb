import type { Echo } from '@/core/joins'
import { anniversariesFor, inFirstMonth } from './anniversaries'
import { answerPath, type PhotoCandidate, pickEcho, pickMindEchoes, pickPhotoEchoes, pickSentence } from './echo-rules'

const daysOf = (today: string, withWeek = false) => anniversariesFor(today, 5, withWeek).map(({ date }) => date)

test('today recalls the same date of earlier years and months, where there was one', () => {
  expect(anniversariesFor('2025-03-01').map(({ date, label }) => `${date} ${label}`)).toEqual([
    '2024-03-01 A year ago today',
    '2023-03-01 2 years ago today',
    '2022-03-01 3 years ago today',
    '2021-03-01 4 years ago today',
    '2020-03-01 5 years ago today',
    '2024-09-01 Six months ago',
    '2024-12-01 Three months ago',
    '2025-02-01 A month ago',
  ])
  expect(daysOf('2024-02-29')).toEqual(['2020-02-29', '2023-08-29', '2023-11-29', '2024-01-29'])
  expect(daysOf('2025-03-31').slice(5)).toEqual(['2024-12-31'])
  expect(daysOf('2025-03-05', true).at(-1)).toBe('2025-02-26')
})

test('a week ago counts in the first month only', () => {
  const joined = (day: string | null) => inFirstMonth('2025-03-31', day)
  expect(['2025-03-25', '2025-03-24', '2025-03-01', '2025-02-28', null].map(joined)).toEqual([
    false,
    true,
    true,
    false,
    false,
  ])
})

test.each([
  ['Twenty-three characters', null],
  ['Rain.  It rained until the\nevening came. Then not.', 'It rained until the evening came.'],
  ['This morning I finally ran 5.2 km without stopping. Good.', 'This morning I finally ran 5.2 km without stopping.'],
  ['Yes. No. Yes. No. Yes. No.', 'Yes. No. Yes. No. Yes. No.'],
  [`${'nine chars '.repeat(20)}end.`, `${'nine chars '.repeat(16).trim()}…`],
  [`${'a'.repeat(179)}😀 and on`, `${'a'.repeat(179)}…`],
])('the sentence of %j', (text, sentence) => {
  expect(pickSentence(text)).toBe(sentence)
})

const LONG = 'A sentence that is long enough to be quoted.'
const page = (date: string, text: string) => ({ id: date, date, text, mood: null })

test('a page with something to quote comes before a dearer one without', () => {
  const [year, month] = [page('2024-03-05', 'Short.'), page('2025-02-05', LONG)]
  expect(pickEcho('2025-03-05', [month, year])).toMatchObject({ label: 'A month ago', sentence: LONG })
  expect(pickEcho('2025-03-05', [year])).toMatchObject({ label: 'A year ago today', sentence: null })
  expect(pickEcho('2025-03-05', [page('2025-02-26', LONG)])).toBeNull()
})

test('the question for today quotes the sentence whole', () => {
  const path = answerPath(
    { id: '1', date: '', mood: null, label: 'A month ago', sentence: 'Me & you? 100%' },
    '2025-03-05',
  )
  expect(new URL(path, 'http://app').searchParams.get('q')).toBe(
    'A month ago, you wrote: “Me & you? 100%” Is this still true?',
  )
})

test('what others recall comes once each, by day and then by kind', () => {
  const echo = (kind: Echo['kind'], date: string, id = date) => ({ kind, id, date, emoji: '', text: '', href: '' })
  const found = pickMindEchoes('2025-03-05', [
    echo('letter', '2023-03-05'),
    echo('library', '2024-03-05', 'book'),
    echo('library', '2024-03-05', 'book'),
    echo('letter', '2024-03-05'),
    echo('letter', '2024-03-06'),
  ])
  expect(found.map(({ kind, label }) => `${kind}, ${label}`)).toEqual([
    'letter, A year ago today',
    'library, A year ago today',
    'letter, 2 years ago today',
  ])
})

test('photos of one day come back, its own before those of its page', () => {
  const photo = (from: PhotoCandidate['from'], id: number, date = '2024-03-05') => ({
    id: `${id}`,
    date,
    path: '',
    from,
  })
  const photos = [photo('diary', 1), photo('diary', 2), ...[3, 4, 5, 6].map((id) => photo('day', id))]
  const echo = pickPhotoEchoes('2025-03-05', [photo('day', 7, '2023-03-05'), ...photos])
  expect(echo).toMatchObject({ date: '2024-03-05', total: 6 })
  expect(echo?.photos.map(({ id }) => id)).toEqual(['3', '4', '5'])
})
