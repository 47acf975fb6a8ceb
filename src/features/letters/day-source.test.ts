import { backend } from '@/core/data/backend'
import { readDay } from '@/core/day/day-rows'
import { isoDay, shiftDay } from '@/core/days'
import { newPerson, operate } from '../../../backend/testing'
import { arrivalsOf } from './arrivals'
import { type GotLetter, letterLines, postOf, type SentLetter } from './day-line-rules'
import source from './day-source'

const day = '2025-02-28'
const at = (clock: string) => new Date(`${day}T${clock}:00`).toISOString()
const sent = (more: Partial<SentLetter>): SentLetter => ({
  id: 'a',
  sent_at: at('10:00'),
  deliver_at: at('15:00'),
  recipient_id: 'ann',
  recipient: { display_name: ' Ann Lee', username: 'al' },
  ...more,
})
const got = (more: Partial<GotLetter>): GotLetter => ({
  id: 'b',
  sender_id: 'ann',
  sent_at: '2025-02-27T12:00:00Z',
  deliver_at: at('16:59'),
  opened_at: null,
  sender: { display_name: ' ', username: 'al' },
  ...more,
})

test.each<[string, SentLetter[], GotLetter[], string[]]>([
  ['to somebody', [sent({})], [], ['Posted a letter to Ann']],
  ['an answer', [sent({ in_reply_to: 'b' })], [], ["Replied to Ann's letter"]],
  ['by link', [sent({ recipient_id: null, recipient: null, share_token: 'f' })], [], ['Posted a letter by link']],
  ['to somebody who left', [sent({ recipient_id: null })], [], ['Posted a letter to someone who has left Wendlow']],
  [
    'to oneself, told twice',
    [sent({ recipient_id: 'me' }), sent({ recipient_id: 'me' })],
    [],
    ['Wrote a letter to future you'],
  ],
  ['come', [], [got({})], ['A letter from al came with the afternoon post']],
  ['opened', [], [got({ opened_at: at('18:00') })], ['Opened a letter from al']],
  ['opened later', [], [got({ opened_at: '2025-03-04T12:00:00Z' })], []],
  ['from the past', [], [got({ sender_id: 'me', opened_at: at('18:00') })], ['A letter from you arrived']],
])('a letter %s', (_name, letters, come, texts) => {
  expect(letterLines('me', day, letters, come).map(({ text }) => text)).toEqual(texts)
})

test('from five in the afternoon on it is the evening post', () => {
  expect([postOf(at('09:00')), postOf(at('17:00'))]).toEqual(['the morning post', 'the evening post'])
})

test("a day's post as the server has it, and what comes back of it later", async () => {
  const [me, ann] = await Promise.all([newPerson(undefined, 'Me'), newPerson(undefined, 'Ann Lee')])
  await backend.auth.signInWithPassword(me)
  const today = isoDay(new Date())
  const add = (from: string, to: string | null, deliver: string) =>
    operate(
      `insert into letters (sender_id, recipient_id, body, sent_at, deliver_at)
       values ($1, $2, 'A letter', now() - interval '1 second', ${deliver})`,
      [from, to],
    )
  await add(ann.id, me.id, "now() - interval '1 second'")
  await add(ann.id, me.id, "now() + interval '1 minute'")
  await add(me.id, ann.id, "now() + interval '1 hour'")
  await add(me.id, me.id, "now() + interval '1 year'")
  const texts = async (date: string) => (await readDay(me.id, date, [source])(source)).map(({ text }) => text)
  expect(await texts(today)).toEqual([
    'Posted a letter to Ann',
    'Wrote a letter to future you',
    expect.stringMatching(/^A letter from Ann came with the/),
  ])
  expect(await texts(shiftDay(today, -3))).toEqual([])

  expect(await arrivalsOf(me.id, [shiftDay(today, -1), today])).toMatchObject([
    { date: today, text: 'A letter from Ann arrived' },
  ])
  await operate('update letters set opened_at = now() where recipient_id = $1 and deliver_at < now()', [me.id])
  await backend.from('blocks').insert({ blocker_id: me.id, blocked_id: ann.id })
  expect(await arrivalsOf(me.id, [today])).toEqual([])
})
