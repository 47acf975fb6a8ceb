import { type Answer, failed } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { keepCopy, readCopy } from '@/core/data/copies'
import { uuidv4 } from '@/core/ids'
import { store } from '@/platform/store'
import { newPerson, operate, type Person } from '../../../backend/testing'
import { fileAppeal } from './appeals'
import { block, loadBlocked, unblock } from './blocks'
import { acceptTerms, termsAccepted } from './guidelines'
import { hideForMe, isHidden, loadHidden } from './hide-list'
import { loadMyRestriction } from './my-restriction'
import { can, loadMyStaff } from './my-staff'
import { reportTargetTypes, sendReport } from './report-store'
import { makeTermsWait } from './terms-wait'

let me: Person
beforeEach(async () => {
  me = await newPerson()
  await backend.auth.signInWithPassword(me)
})
afterEach(() => jest.restoreAllMocks())

test('a report is filed once, under its second target where the server does not take the first', async () => {
  expect(await reportTargetTypes()).toEqual(expect.objectContaining(new Set(['concern'])))
  const user = { targetType: 'user', targetId: 'bob' }
  const report = (targetType: string, targetId?: string, fallback?: typeof user, id = uuidv4()) =>
    sendReport(me.id, { id, targetType, targetId, reason: 'spam', details: '  ' }, fallback)
  expect([await report('circle', 'a'), await report('circle', 'a')]).toEqual([true, true])
  const id = uuidv4()
  expect([
    await report('smell', 'a'),
    await report('smell', 'a', user, id),
    await report('smell', 'a', user, id),
  ]).toEqual([false, true, true])
  // The first answer got lost, and they pressed again. Another day they have another worry.
  const worry = uuidv4()
  for (const id of [worry, worry, uuidv4()]) expect(await report('concern', undefined, undefined, id)).toBe(true)
  expect(await report('circle')).toBe(false)
  const { data } = await backend.from('reports').select('target_type, target_id, details').order('created_at')
  const concern = { target_type: 'concern', target_id: null, details: null }
  expect(data).toEqual([
    { target_type: 'circle', target_id: 'a', details: null },
    { target_type: 'user', target_id: 'bob', details: null },
    concern,
    concern,
  ])
  const other = await newPerson()
  const forAnother = { reporter_id: me.id, target_type: 'user', target_id: 'x', reason: 'spam' }
  expect((await other.client.from('reports').insert(forAnother)).error?.code).toBe('42501')
  expect((await other.client.from('reports').insert({ ...forAnother, reporter_id: null })).error?.code).toBe('42501')

  await operate('delete from auth.users where id = $1', [me.id])
  expect(await operate('select reporter_id, target_id from reports where id = $1', [id])).toEqual([
    { reporter_id: null, target_id: 'bob' },
  ])
})

test('only those whom a decision was about appeal it, and words sent twice are there once', async () => {
  const [pause] = await operate<{ id: string }>(
    `insert into user_restrictions (user_id, kind) values ($1, 'ban') returning id`,
    [me.id],
  )
  const id = pause?.id ?? ''
  const file = async (...appeal: Parameters<typeof fileAppeal>) => (await fileAppeal(...appeal)).state === 'ready'
  for (const words of ['It was a quote. ', 'It was a quote.', 'From a song.']) {
    expect(await file('restriction', id, words)).toBe(true)
  }
  expect(await file('community_post', 'p', 'Why?')).toBe(false)
  await operate(`select notify($1, null, 'moderation_notice', null, null, 'Removed', $2)`, [
    me.id,
    { kind: 'removed', target_type: 'community_post', target_id: 'p' },
  ])
  expect([await file('community_post', 'p', 'Why?'), await file('community_post', 'q', 'Why?')]).toEqual([true, false])
  await backend.auth.signInWithPassword(await newPerson())
  expect(await file('restriction', id, 'Let me in')).toBe(false)
  expect(
    await operate('select target_type, body from appeals where user_id = $1 order by created_at', [me.id]),
  ).toEqual([
    { target_type: 'restriction', body: 'It was a quote.\n\nFrom a song.' },
    { target_type: 'community_post', body: 'Why?' },
  ])
})

test('an appeal to which much was added says that it is full, and takes what it has once more', async () => {
  const [pause] = await operate<{ id: string }>(
    `insert into user_restrictions (user_id, kind) values ($1, 'ban') returning id`,
    [me.id],
  )
  const add = (sign: string) => fileAppeal('restriction', pause?.id ?? '', sign.repeat(1000))
  for (const sign of 'abcd') expect((await add(sign)).state).toBe('ready')
  expect([await add('e'), await add('a')]).toMatchObject([{ message: 'appeal:full' }, { state: 'ready' }])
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
  await operate('update accounts set terms_accepted_at = null where id = $1', [me.id])
  expect([await loadMyRestriction(), await termsAccepted(me.id)]).toEqual([null, false])
  expect([await acceptTerms(), await termsAccepted(me.id)]).toEqual([true, true])
  await operate(`insert into user_restrictions (user_id, kind, reason) values ($1, 'timeout', 'Spam')`, [me.id])
  expect(await loadMyRestriction()).toMatchObject({ kind: 'timeout', until: null, reason: 'Spam' })
})

test('what was refused for the guidelines goes out once they are agreed to, all of it and in order', async () => {
  const clear = () => operate('update accounts set terms_accepted_at = null where id = $1', [me.id])
  const refused = failed('refused', 'community:terms', 'P0001')
  const written: string[] = []
  const write = (words: string) => async (): Promise<Answer<string>> => {
    if (!(await termsAccepted(me.id))) return refused
    written.push(words)
    return { state: 'ready', value: words }
  }
  const shown: boolean[] = []
  const opening = () =>
    new Promise<void>((done) => {
      opened = done
    })
  let opened = () => {}
  const wait = makeTermsWait((visible) => {
    shown.push(visible)
    opened()
  })
  await clear()

  let open = opening()
  const first = wait.send(me.id, write('first'))
  await open
  open = opening()
  const second = wait.send(me.id, write('second'))
  await open
  await acceptTerms()
  wait.agreed()
  expect([await first, await second]).toEqual(['first', 'second'].map((value) => ({ state: 'ready', value })))
  expect([written, shown]).toEqual([
    ['first', 'second'],
    [true, true, false],
  ])

  // The guidelines have changed meanwhile: nobody is asked in a ring.
  await clear()
  expect(await wait.send(me.id, write('third'))).toBe(refused)

  const other = makeTermsWait(() => opened())
  open = opening()
  const third = other.send(me.id, write('third'))
  await open
  other.closed()
  expect([await third, written]).toEqual([refused, ['first', 'second']])

  // Left before the refusal came, nobody is there to be asked: the form would wait for good.
  const fourth = other.send(me.id, write('fourth'))
  other.leave()
  expect([await fourth, written]).toEqual([refused, ['first', 'second']])
})

test('staff see what their role allows after both steps, and nobody else is staff', async () => {
  expect(await loadMyStaff()).toEqual({ state: 'ready', value: null })
  await operate(`insert into staff values ($1, 'admin', now(), '1')`, [me.id])
  const mine = await loadMyStaff()
  const staff = mine.state === 'ready' ? mine.value : null
  expect(staff).toMatchObject({ role: 'admin', rank: 2, accepted: true, needsMfa: true, cocVersion: '1' })
  const passed = staff && { ...staff, needsMfa: false }
  expect([
    can(staff, 'communities.manage'),
    can(passed, 'communities.manage'),
    can(passed, 'x'),
    can(null, 'x'),
  ]).toEqual([false, true, false, false])
})

test('somebody is blocked once, and let back in', async () => {
  const other = await newPerson()
  const kept = ['notices', 'circle-answers:1 2026-01-05', 'community posts:tea new', 'letters-to-self', 'chats']
  for (const name of kept) await keepCopy(me.id, name, 'words')
  const blocked = async () => (await loadBlocked(me.id)).map(({ id }) => id)
  const states = [await block(me.id, other.id), await block(me.id, other.id)].map(({ state }) => state)
  expect([states, await blocked()]).toEqual([['ready', 'ready'], [other.id]])
  const left = await Promise.all(kept.map(async (name) => (await readCopy(me.id, name)) && name))
  expect(left.filter(Boolean)).toEqual(['letters-to-self', 'chats'])
  expect([(await unblock(me.id, other.id)).state, await blocked()]).toEqual(['ready', []])
})
