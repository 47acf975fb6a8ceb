import { backend } from '../data/backend'
import { changed, tellNow } from '../data/changed'
import { type Joins, setFeatures } from '../joins'
import { noteSession, tellOnceBack, tellOwed, tellSession, tellSessionAgain } from './follow'

jest.mock('@/platform/app-state', () => {
  let inFront = true
  const listeners: ((state: string) => void)[] = []
  const putAway = () => {
    inFront = false
    for (const listener of listeners) listener('background')
  }
  const takeUp = () => {
    inFront = true
  }
  return { putAway, takeUp, isInFront: () => inFront, onAppState: (listener: () => void) => listeners.push(listener) }
})
const { putAway, takeUp } = jest.requireMock('@/platform/app-state')

type Follow = NonNullable<Joins['session']>

const follow = (...follows: Follow[]) => {
  const joins = follows.map((session) => ({ session }))
  setFeatures({ joins: () => joins, daySources: async () => [] })
}
const settled = () => new Promise((done) => setTimeout(done, 20))

beforeAll(async () => {
  await backend.auth.initialize()
  await settled()
})

test('whoever only ticks something and puts the phone away is followed before the first rest', async () => {
  const heard: string[] = []
  const session = async (userId: string) => heard.push(userId)
  setFeatures({ joins: () => [{ session, sessionFollows: ['habit_logs'] }], daySources: async () => [] })
  tellSessionAgain()
  noteSession('ann')
  changed('habit_logs')
  putAway()
  await settled()
  expect(heard).toEqual(['ann'])
  takeUp()
})

test('each feature hears who is here, whom it last heard of, and nothing while it still works', async () => {
  const heard: string[] = []
  let finish = () => {}
  follow(
    async (userId, before) => {
      heard.push(`${userId || 'nobody'} after ${before ?? 'nothing'}`)
      await new Promise<void>((done) => {
        finish = done
      })
    },
    () => {
      throw new Error('holds up no other')
    },
  )
  tellSession('')
  await settled()
  finish()
  await settled()
  tellSession('ann')
  await settled()
  // She signs out and Ben signs in while her reminders are being laid.
  tellSession('')
  tellSession('ben')
  finish()
  await settled()
  finish()
  await settled()
  tellSessionAgain()
  await settled()
  expect(heard).toEqual(['nobody after nothing', 'ann after ', 'ben after ann', 'ben after ben'])
})

test('once the line is back all hear again, if one of them had missed it', async () => {
  let heard = 0
  follow(async () => {
    heard += 1
    if (heard === 1) tellOnceBack()
  })
  tellSession('ann')
  await settled()
  for (const _ of [1, 2]) {
    tellOwed()
    await settled()
    expect(heard).toBe(2)
  }
})

test('whoever follows a table hears of writes to it, once the app is at rest or put away', async () => {
  const heard = { habits: 0, friends: 0 }
  const count = (who: keyof typeof heard) => async () => {
    heard[who] += 1
  }
  const joins = [
    { session: count('habits'), sessionFollows: ['habits', 'habit_logs'] },
    { session: count('friends'), sessionFollows: ['friend_pages'] },
  ]
  setFeatures({ joins: () => joins, daySources: async () => [] })
  tellSession('ann')
  changed('habit_logs')
  changed('habits')
  // A machine with much to do comes to rest later.
  while (heard.habits < 2) await settled()
  await new Promise((done) => setTimeout(done, 500))
  expect(heard).toEqual({ habits: 2, friends: 1 })

  changed('habit_logs')
  putAway()
  await settled()
  expect(heard).toEqual({ habits: 3, friends: 1 })
  changed('friend_pages')
  tellNow()
  await settled()
  expect(heard).toEqual({ habits: 3, friends: 2 })
})
