import { store } from '@/platform/store'
import { SESSION_KEY } from '../session/kept-session'
import { failed } from './answer'
import { makeLastPress, surely } from './last-press'

test.each([
  ['once', [true], [true], true],
  ['and back', [true, false], [true, false], false],
  ['three times', [true, false, true], [true], true],
])('pressed %s while the line is slow, the last press is stored', async (_what, presses, sent, end) => {
  const press = makeLastPress<boolean>()
  const written: boolean[] = []
  const answers = await Promise.all(
    presses.map((to) =>
      press('a', !to, to, async (done) => {
        await new Promise((on) => setTimeout(on, 5))
        written.push(done)
        return true
      }),
    ),
  )
  expect([written, answers]).toEqual([sent, [end, ...presses.slice(1).map(() => undefined)]])
})

test('what is pressed while a write gets no answer is written, though it is how it was at first', async () => {
  const press = makeLastPress<boolean>()
  const written: boolean[] = []
  const write = async (done: boolean) => {
    await new Promise((on) => setTimeout(on, 5))
    return written.push(done) > 1
  }
  const answers = await Promise.all([press('a', false, true, write), press('a', true, false, write)])
  expect([written, answers]).toEqual([
    [true, false],
    [false, undefined],
  ])
})

test('a press that fails leaves what was stored, and the next one begins anew', async () => {
  const press = makeLastPress<boolean>()
  expect(await press('a', false, true, () => Promise.reject(new Error('offline')))).toBe(false)
  expect(await press('a', false, true, async () => true)).toBe(true)
})

test.each([
  ['only its answer got lost', [failed('offline'), { state: 'ready', value: 1 }], 'ready', 2],
  ['there is no line', [failed('offline'), failed('offline')], 'failed', 2],
  ['it is refused', [failed('refused')], 'failed', 1],
] as const)('a tick is written once more where no answer came: %s', async (_what, answers, state, sent) => {
  let written = 0
  const answer = await surely<number>('a', async () => answers[written++] ?? failed('gone'))
  expect([answer.state, written]).toEqual([state, sent])
})

test('nothing goes out once more as somebody else, who has signed in since', async () => {
  const signIn = (id: string) =>
    store.set(SESSION_KEY, JSON.stringify({ access_token: id, refresh_token: id, user: { id } }))
  await signIn('one')
  let written = 0
  const answer = await surely('a letter', async () => {
    written += 1
    await signIn('other')
    return failed('offline')
  })
  await store.remove(SESSION_KEY)
  expect([answer.state, written]).toEqual(['failed', 1])
})
