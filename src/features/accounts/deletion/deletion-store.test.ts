import { backend } from '@/core/data/backend'
import { setFeatures } from '@/core/joins'
import { doorCleared } from '@/core/session/door'
import { timeKeysOf } from '@/features/habits/reminders'
import { forgetNudgesOnThisPhone } from '@/features/notifications/nudges'
import { laidNotices, layNotice } from '@/platform/notifications'
import { store } from '@/platform/store'
import { newPerson, operate, type Person } from '../../../../backend/testing'
import { DELETE_INTENT_KEY } from '../delete-intent'
import { doubtAccount, leavePhone, requestDeletion, settleDeletions, signInAgain, takeIntent } from './deletion-store'

let me: Person
let draft: string

beforeEach(async () => {
  await store.remove(...(await store.keys()))
  me = await newPerson()
  await backend.auth.signInWithPassword(me)
  draft = `wendlow:diary:draft:${me.id}:2026-03-01`
  await store.set(draft, 'Not sent yet')
})

const keysOf = async (id: string) => (await store.keys()).filter((key) => key.includes(id))
const signedIn = async () => (await backend.auth.getSession()).data.session !== null

test('who leaves is forgotten on this phone, and nobody else', async () => {
  const joins = [{ leaving: forgetNudgesOnThisPhone, keys: { accountOf: timeKeysOf } }]
  setFeatures({ joins: () => joins, daySources: async () => [] })
  await store.set('wendlow:diary:draft:omar:2026-03-01', 'His')
  await store.set('wendlow.themeMode', 'dark')
  const [mine, his] = ['wendlow:habit-remind:walk', 'wendlow:habit-remind:read']
  await store.setMany([
    [`wendlow:habit-remind:index:${me.id}`, '["walk"]'],
    ['wendlow:habit-remind:index:omar', '["read"]'],
    [mine, '{"hour":8,"minute":0}'],
    [his, '{"hour":9,"minute":0}'],
  ])
  const at = new Date(Date.now() + 3_600_000)
  await layNotice({ content: { title: 'Stretch', body: '' }, trigger: { date: at } })
  expect(await requestDeletion(me.id, false)).toBe('done')
  await leavePhone(me.id)
  expect(await keysOf(me.id)).toEqual([])
  expect(await laidNotices()).toEqual([])
  expect(await signedIn()).toBe(false)
  expect(await store.get('wendlow:diary:draft:omar:2026-03-01')).toBe('His')
  expect(await store.get('wendlow.themeMode')).toBe('dark')
  expect([await store.get(mine), await store.get(his)]).toEqual([null, '{"hour":9,"minute":0}'])
})

test('the second of two phones learns that the account is gone', async () => {
  await operate('delete from auth.users where id = $1', [me.id])
  expect(await requestDeletion(me.id, false)).toBe('unsure')
  expect(await requestDeletion(me.id, true)).toBe('done')
})

test('an old sign-in has to be renewed, which is remembered once and for that person', async () => {
  await operate(`update auth.sessions set created_at = now() - interval '2 days' where user_id = $1`, [me.id])
  expect(await requestDeletion(me.id, false)).toBe('reauth')
  expect(await keysOf(me.id)).toEqual([draft])
  await signInAgain()
  expect(await signedIn()).toBe(false)
  expect([await takeIntent(me.id), await takeIntent(me.id)]).toEqual([true, false])

  for (const intent of [
    { uid: 'somebody else', at: Date.now() },
    { uid: me.id, at: Date.now() - 900_000 },
  ]) {
    await store.set(DELETE_INTENT_KEY, JSON.stringify(intent))
    expect([await takeIntent(me.id), await store.get(DELETE_INTENT_KEY)]).toEqual([false, null])
  }
})

test('a phone that opens finds out whether the account is gone', async () => {
  // A deletion that never reached the server.
  await requestDeletionUnheard()
  expect(await settleDeletions(me.id)).toBe(false)
  expect(await keysOf(me.id)).toEqual([draft])

  await operate('delete from auth.users where id = $1', [me.id])
  expect(await settleDeletions(me.id)).toBe(true)
  expect([await keysOf(me.id), await signedIn()]).toEqual([[], false])
})

test('a deletion that was cut off is finished after the sign-in has ended by itself, but only if it was one', async () => {
  await requestDeletionUnheard()
  await operate('delete from auth.sessions where user_id = $1', [me.id])
  expect([await settleDeletions(me.id), await signedIn()]).toEqual([false, false])
  // Signed out from another phone: the account stands, and so does what was written here.
  await settleDeletions('')
  expect(await keysOf(me.id)).toContain(draft)

  await requestDeletionUnheard()
  await operate('delete from auth.users where id = $1', [me.id])
  await settleDeletions('')
  expect(await keysOf(me.id)).toEqual([])
})

test('an account deleted on another phone is forgotten here, though the session ended first', async () => {
  setFeatures({ joins: () => [{ leaving: doubtAccount }], daySources: async () => [] })
  await operate('delete from auth.users where id = $1', [me.id])
  const kept = JSON.parse((await store.get('wendlow.session')) ?? '')
  await store.set('wendlow.session', JSON.stringify({ ...kept, expires_at: 1 }))
  expect(await signedIn()).toBe(false)
  await doorCleared()
  expect(await keysOf(me.id)).toContain(draft)
  await settleDeletions('')
  expect(await keysOf(me.id)).toEqual([])
})

async function requestDeletionUnheard() {
  const network = jest.spyOn(globalThis, 'fetch').mockRejectedValue(new TypeError('Failed to fetch'))
  expect(await requestDeletion(me.id, false)).toBe('unsure')
  network.mockRestore()
}
