import { backend } from '@/core/data/backend'
import { store } from '@/platform/store'
import { newPerson, operate, type Person } from '../../../backend/testing'
import { acceptTerms, termsAccepted } from './guidelines'
import { hideForMe, isHidden, loadHidden } from './hide-list'
import { loadMyRestriction } from './my-restriction'
import { reportTargetTypes, sendReport } from './report-store'

let me: Person
beforeEach(async () => {
  me = await newPerson()
  await backend.auth.signInWithPassword(me)
})
afterEach(() => jest.restoreAllMocks())

test('a report is filed once, under its second target where the server does not take the first', async () => {
  expect(await reportTargetTypes()).toEqual(expect.objectContaining(new Set(['concern'])))
  const user = { targetType: 'user', targetId: 'bob' }
  const report = (targetType: string, targetId?: string, fallback?: typeof user) =>
    sendReport(me.id, { targetType, targetId }, 'spam', '  ', fallback)
  expect([await report('circle', 'a'), await report('circle', 'a')]).toEqual([true, true])
  expect([await report('smell', 'a'), await report('smell', 'a', user)]).toEqual([false, true])
  expect([await report('concern'), await report('concern'), await report('circle')]).toEqual([true, true, false])
  const { data } = await backend.from('reports').select('target_type, target_id, details').order('created_at')
  const concern = { target_type: 'concern', target_id: null, details: null }
  expect(data).toEqual([
    { target_type: 'circle', target_id: 'a', details: null },
    { target_type: 'user', target_id: 'bob', details: null },
    concern,
    concern,
  ])
  const forAnother = await (await newPerson()).client
    .from('reports')
    .insert({ reporter_id: me.id, target_type: 'user', target_id: 'x', reason: 'spam' })
  expect(forAnother.error?.code).toBe('42501')
})

test('what was hidden stays hidden, also when the list could not be read for a while', async () => {
  const key = `wendlow:hidden:${me.id}`
  await store.set(key, JSON.stringify(Array.from({ length: 500 }, (_, n) => `entry:${n}`)))
  jest.spyOn(store, 'get').mockRejectedValue(new Error('damaged'))
  const hidden = await loadHidden(me.id)
  await hideForMe(me.id, 'thought', 'new')
  expect([isHidden(hidden, 'thought', 'new'), isHidden(hidden, 'entry', '9'), isHidden(null, 'entry', '9')]).toEqual([
    true,
    false,
    false,
  ])
  jest.restoreAllMocks()
  await hideForMe(me.id, 'entry', '9')
  expect([isHidden(hidden, 'entry', '9'), isHidden(hidden, 'entry', '0')]).toEqual([true, false])
  const stored = JSON.parse((await store.get(key)) ?? '')
  expect([stored.length, stored[0], stored.at(-1)]).toEqual([500, 'entry:1', 'thought:new'])
})

test('a pause tells its reason, and agreeing to the guidelines is kept', async () => {
  expect([await loadMyRestriction(), await termsAccepted(me.id)]).toEqual([null, false])
  expect([await acceptTerms(), await termsAccepted(me.id)]).toEqual([true, true])
  await operate(`insert into user_restrictions (user_id, kind, reason) values ($1, 'timeout', 'Spam')`, [me.id])
  expect(await loadMyRestriction()).toMatchObject({ kind: 'timeout', until: null, reason: 'Spam' })
})
