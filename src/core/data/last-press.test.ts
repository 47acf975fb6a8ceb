import { makeLastPress } from './last-press'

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

test('a press that fails leaves what was stored, and the next one begins anew', async () => {
  const press = makeLastPress<boolean>()
  expect(await press('a', false, true, () => Promise.reject(new Error('offline')))).toBe(false)
  expect(await press('a', false, true, async () => true)).toBe(true)
})
