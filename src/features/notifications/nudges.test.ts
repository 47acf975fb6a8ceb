import { isoDay, shiftDay } from '@/core/days'
import { cancelAllNotices, laidNotices } from '@/platform/notifications'
import { store } from '@/platform/store'
import {
  cancelNudgeKeys,
  cancelNudges,
  forgetNudgesOnThisPhone,
  layNudges,
  loadQuietHours,
  saveQuietHours,
  scheduleNudge,
} from './nudges'
import { setQuiet } from './quiet-mode'

const day = (offset: number, time = '18:00') => {
  return new Date(`${shiftDay(isoDay(new Date()), offset)}T${time}`)
}
const content = { title: 'Money', body: 'What did you spend?', data: { url: '/money?add=1' } }

beforeEach(async () => {
  await store.set('wendlow.browser.notices', 'granted')
  await forgetNudgesOnThisPhone()
  await cancelNudges('money')
})

test('hundreds of reminders at once are each laid once, and cancelled by their feature', async () => {
  const wishes = Array.from({ length: 300 }, (_, n) =>
    scheduleNudge('todo', day(1 + (n % 9)), content, { own: true, key: `todo:${n % 150}` }),
  )
  expect((await Promise.all(wishes)).every(Boolean)).toBe(true)
  // The second of each pair falls on another day but for those 9 days apart: a key holds one a day.
  expect((await laidNotices()).length).toBe(300)
  await scheduleNudge('todo', day(1, '09:00'), content, { own: true, key: 'todo:0' })
  expect((await laidNotices()).length).toBe(300)
  await cancelNudgeKeys('todo:')
  expect(await laidNotices()).toEqual([])
})

test('without permission, or in the past, nothing is laid', async () => {
  expect(await scheduleNudge('money', day(-1), content)).toBeNull()
  await store.set('wendlow.browser.notices', 'denied')
  expect(await scheduleNudge('money', day(1), content)).toBeNull()
})

test('a damaged ledger and damaged hours are read as none', async () => {
  await store.set('wendlow:nudges:ledger', '{"2026')
  await store.set('wendlow:nudges:quiet', 'nonsense')
  expect(await loadQuietHours()).toEqual({ on: true, start: 22, end: 8 })
  expect(await scheduleNudge('money', day(1), content)).not.toBeNull()
  await saveQuietHours({ on: false, start: 1, end: 2 })
  expect(await loadQuietHours()).toEqual({ on: false, start: 1, end: 2 })
})

test('what was laid for an evening is taken back where that evening has become the next day on a flight', async () => {
  await scheduleNudge('money', day(1), content)
  const [entries] = Object.values(JSON.parse((await store.get('wendlow:nudges:ledger')) ?? '{}'))
  await store.set('wendlow:nudges:ledger', JSON.stringify({ [shiftDay(isoDay(new Date()), -1)]: entries }))
  await layNudges('money', [{ kind: 'money', at: day(2), content }])
  expect(await laidNotices()).toMatchObject([{ trigger: { date: day(2) } }])
})

test('quiet mode hides the words, keeps the screen that a tap opens, and gives the words back', async () => {
  const lay = () => layNudges('money', [{ kind: 'money', at: day(1), content }])
  const hidden = {
    content: { title: 'Wendlow', body: 'Something new', data: { url: '/money?add=1' } },
    trigger: { channelId: 'quiet' },
  }
  await lay()
  expect(await setQuiet(true)).toBe(true)
  expect(await laidNotices()).toMatchObject([hidden])
  await lay()
  expect(await laidNotices()).toMatchObject([hidden])
  await setQuiet(false)
  await lay()
  expect(await laidNotices()).toMatchObject([{ content }])
})

test('what comes once a week is laid beside the others, however many wait before it', async () => {
  for (const n of [1, 2, 3]) await scheduleNudge('writing', day(n), content)
  const at = day(7, '17:00')
  const lay = (kind: 'review' | 'vision' | 'money') => layNudges(kind, [{ kind, at, content }])
  expect([await lay('review'), await lay('vision'), await lay('money'), await lay('review')]).toEqual([1, 1, 0, 1])
  const there = (await laidNotices()).map(({ identifier }) => identifier.split(':')[0])
  expect(there.sort()).toEqual(['review', 'vision', 'writing', 'writing', 'writing'])
})

test('the writing reminder gives way to others, and has its place again once they are gone', async () => {
  const there = async () => (await laidNotices()).map(({ identifier }) => identifier.split(':')[0]).sort()
  const lay = (kind: string, keys: string[]) =>
    layNudges(
      kind,
      keys.map((key) => ({ kind, key, own: kind === 'todo', at: day(1), content })),
    )
  await lay('todo', ['todo:1', 'todo:2'])
  expect([await lay('writing', ['writing']), await there()]).toEqual([0, ['todo', 'todo']])
  await lay('todo', ['todo:1'])
  expect(await there()).toEqual(['todo', 'writing'])
  await lay('evening', ['evening'])
  expect(await there()).toEqual(['evening', 'todo'])
  await lay('evening', [])
  expect(await there()).toEqual(['todo', 'writing'])
})

test('a feature lays what it wishes for, and only what changed is touched', async () => {
  const wish = (n: number, body = 'Stretch') => ({
    kind: 'routine' as const,
    own: true,
    key: `routine:${n}`,
    at: day(n),
    content: { ...content, body },
  })
  const other = await scheduleNudge('todo', day(2), content, { own: true, key: 'todo:1' })
  expect(await layNudges('routine:', [wish(3), wish(1), wish(2)])).toBe(3)
  const laying = jest.spyOn(store, 'set')
  expect(await layNudges('routine:', [wish(2), wish(1, 'Breathe')])).toBe(2)
  const laid = laying.mock.calls.filter(([key]) => key.includes('browser.notice:'))
  laying.mockRestore()
  expect(laid.length).toBe(1)
  const bodies = (await laidNotices()).map(({ identifier, content: { body } }) => `${identifier} ${body}`)
  const [one, two] = [isoDay(day(1)), isoDay(day(2))]
  expect(other).toBe(`todo:1:${two}`)
  expect(bodies.sort()).toEqual([`routine:1:${one} Breathe`, `routine:2:${two} Stretch`, `${other} ${content.body}`])

  // What can't be told leaves all as it is; what takes long gives way to a newer call, and to a sign-out.
  expect(await layNudges('routine:', async () => null)).toBe(0)
  expect((await laidNotices()).length).toBe(3)
  let tell = (_: ReturnType<typeof wish>[]) => {}
  const late = () => layNudges('routine:', () => new Promise((done) => (tell = done)))
  const overtaken = late()
  await layNudges('routine:', [wish(4)])
  tell([wish(5)])
  await overtaken
  expect((await laidNotices()).length).toBe(2)
  const left = late()
  await forgetNudgesOnThisPhone()
  tell([wish(5)])
  await left
  expect(await laidNotices()).toEqual([])
})

test('an answer that comes late touches nothing that was laid since', async () => {
  const wish = (key: string) => ({ kind: 'todo', own: true, key, at: day(1), content })
  const there = async () => (await laidNotices()).map(({ identifier }) => identifier.slice(0, 6)).sort()
  /** By what it read, the first one is done, and there is no second one. */
  const late = () => {
    let answer = () => {}
    const read = new Promise<void>((resolve) => {
      answer = resolve
    })
    const laid = layNudges('todo:', async (end) => {
      await read
      end('todo:1', isoDay(day(1)))
      return [wish('todo:3')]
    })
    return () => {
      answer()
      return laid
    }
  }
  const all = late()
  await layNudges('todo:', [wish('todo:1'), wish('todo:2')])
  await all()
  expect(await there()).toEqual(['todo:1', 'todo:2'])

  const others = late()
  await layNudges('todo:1', [wish('todo:1')])
  await others()
  expect(await there()).toEqual(['todo:1', 'todo:3'])
  await late()()
  expect(await there()).toEqual(['todo:3'])
})

test('an app that ended halfway, or was stopped, lays its reminders again and none twice', async () => {
  await layNudges('todo:', [{ kind: 'todo', key: 'todo:1', own: true, at: day(1), content }])
  const before = await laidNotices()
  await cancelAllNotices()
  await store.remove('wendlow:nudges:ledger')
  jest.resetModules()
  const again: typeof import('./nudges') = require('./nudges')
  for (const _ of [1, 2]) {
    await again.layNudges('todo:', [{ kind: 'todo', key: 'todo:1', own: true, at: day(1), content }])
    expect(await laidNotices()).toEqual(before)
  }
})
