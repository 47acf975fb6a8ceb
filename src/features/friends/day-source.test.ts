import { backend } from '@/core/data/backend'
import { readDay } from '@/core/day/day-rows'
import { newPerson } from '../../../backend/testing'
import { type DayFriend, friendLines } from './day-line-rules'
import source from './day-source'

const linesOf = (userId: string, day: string) => readDay(userId, day, [source])(source)

const day = '2025-02-28'
const at = (clock: string) => new Date(`${day}T${clock}:00`).toISOString()
const friend = (name: string, more: Partial<DayFriend> = {}): DayFriend => ({
  id: name,
  name,
  birthday_month: null,
  birthday_day: null,
  in_memory: false,
  put_away_at: null,
  created_at: '2020-01-01T12:00:00Z',
  ...more,
})
const there = { friend_mentions: [{}] }
const leapling = { birthday_day: 29, birthday_month: 2 }

const cases: [name: string, friends: DayFriend[], texts: string[], date?: string][] = [
  [
    "a friend's first note of each kind, in order of time",
    [
      friend('Adam', { friend_notes: [{ kind: 'talked', created_at: at('18:00') }] }),
      friend('Sara', {
        friend_notes: [
          { kind: 'met', created_at: at('19:00') },
          { kind: 'talked', created_at: at('09:00') },
          { kind: 'talked', created_at: at('08:00') },
          { kind: 'sung', created_at: at('07:00') },
        ],
      }),
    ],
    ['Talked with Sara', 'Talked with Adam', 'Met up with Sara'],
  ],
  ['a new page', [friend('Sara', { created_at: at('23:59') })], ['Started a page for Sara']],
  ['one was there', [friend('Adam'), friend('Sara', there)], ['Sara was in your day']],
  ['two were there', [friend('Adam', there), friend('Sara', there)], ['Adam and Sara were in your day']],
  [
    'more were there, and one who is put away',
    [
      friend('Adam', there),
      friend('Bo', { ...there, put_away_at: at('10:00') }),
      friend('Cy', there),
      friend('Di', there),
    ],
    ['Adam, Cy and Di were in your day'],
  ],
  ['29 February in a common year', [friend('Sara', leapling)], ["Sara's birthday"]],
  ['29 February in a leap year', [friend('Sara', leapling)], [], '2024-02-28'],
  ['29 February itself', [friend('Sara', leapling)], ["Sara's birthday"], '2024-02-29'],
  ['the day after', [friend('Sara', leapling)], [], '2025-03-01'],
  ['somebody who died', [friend('Grandpa', { ...leapling, in_memory: true })], ['Remembering Grandpa']],
  ['put away', [friend('Sara', { ...leapling, put_away_at: at('10:00') })], []],
]

test.each(cases)('%s', (_name, friends, texts, date = day) => {
  expect(friendLines(friends, date).map(({ text }) => text)).toEqual(texts)
})

test("a day's people as the server has them", async () => {
  const me = await newPerson()
  await backend.auth.signInWithPassword(me)
  const { data } = await backend
    .from('friend_pages')
    .insert([{ name: 'Sara' }, { name: 'Adam', birthday_day: 10, birthday_month: 3 }])
    .select('id')
  const friend_id = data?.[0]?.id ?? ''
  await backend.from('friend_notes').insert([
    { friend_id, kind: 'met', local_date: day },
    { friend_id, kind: 'thanks', local_date: '2025-03-01' },
  ])
  await backend.from('friend_mentions').insert([
    { friend_id, local_date: day, source: 'day' },
    { friend_id, local_date: day, source: 'diary' },
  ])
  const texts = async (date: string) => (await linesOf(me.id, date)).map(({ text }) => text)
  expect(await texts(day)).toEqual(['Met up with Sara', 'Sara was in your day'])
  expect(await texts('2025-03-10')).toEqual(["Adam's birthday"])
})
