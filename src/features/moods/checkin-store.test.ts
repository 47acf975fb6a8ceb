import { backend } from '@/core/data/backend'
import { outboxOf } from '@/core/data/outbox'
import { uuidv4 } from '@/core/ids'
import { newPerson, operate } from '../../../backend/testing'
import {
  addCheckin,
  CHECKIN_TAGS,
  type CheckinInput,
  checkinsSince,
  deleteCheckin,
  listCheckins,
  queueCheckin,
  sendCheckin,
  tagsByUse,
  takeBackCheckin,
  updateCheckin,
  waitingCheckins,
} from './checkin-store'

let uid: string
const day = '2026-03-10'
const noon = new Date(2026, 2, 10, 12)
const down: CheckinInput = { mood: 'down', energy: null, tags: [], note: '', source: 'today' }

beforeEach(async () => {
  const { email, password, id } = await newPerson()
  uid = id
  await backend.auth.signInWithPassword({ email, password })
})

test('long words are cut, and a cut never halves an emoji', async () => {
  const tags = ['  Work  ', '', '   ', `${'x'.repeat(23)}🌱`, 'a', 'b', 'c', 'd', 'e']
  await addCheckin(uid, { ...down, tags, note: ` ${'y'.repeat(300)} ` }, undefined, noon)
  const { rows } = await listCheckins(uid, day)
  expect(rows).toMatchObject([
    { mood: 'down', tags: ['Work', 'x'.repeat(23), 'a', 'b', 'c', 'd'], note: 'y'.repeat(280), at: noon.toISOString() },
  ])
})

test('a save whose answer got lost is not made twice, also when the words went on', async () => {
  const id = uuidv4()
  await addCheckin(uid, down, id, noon)
  const again = await addCheckin(uid, down, id, new Date(noon.getTime() + 60_000))
  expect(again).toMatchObject({ state: 'ready', value: { id, at: noon.toISOString() } })

  const more = { ...down, energy: 1 as const, tags: ['Work'], note: 'Long day' }
  await addCheckin(uid, more, id, new Date(noon.getTime() + 120_000))
  expect((await listCheckins(uid, day)).rows).toMatchObject([{ id, note: 'Long day', energy: 1, tags: ['Work'] }])
})

test('what was saved earlier stays when its form is used for something else', async () => {
  const id = uuidv4()
  await addCheckin(uid, down, id, noon)
  await addCheckin(uid, { ...down, mood: 'calm' }, id, noon)
  await addCheckin(uid, { ...down, note: 'Evening' }, id, new Date(2026, 2, 10, 20))
  expect((await listCheckins(uid, day)).rows.map(({ mood, note }) => [mood, note])).toEqual(
    expect.arrayContaining([
      ['down', null],
      ['calm', null],
      ['down', 'Evening'],
    ]),
  )
})

test('an edit keeps the mood and its time', async () => {
  const saved = await addCheckin(uid, down, undefined, noon)
  if (saved.state !== 'ready') throw new Error('not saved')
  const changed = await updateCheckin(uid, saved.value, { energy: 3, tags: ['Sleep'], note: ' Better ' })
  expect(changed).toEqual({ state: 'ready', value: { ...saved.value, energy: 3, tags: ['Sleep'], note: 'Better' } })
  expect(await deleteCheckin(saved.value.id)).toMatchObject({ state: 'ready' })
  expect(await updateCheckin(uid, saved.value, { energy: 3, tags: [], note: '' })).toMatchObject({ why: 'gone' })
})

test('one that waits to be sent is changed and taken back where it waits', async () => {
  const [id, other] = [uuidv4(), uuidv4()]
  const kept = await queueCheckin(uid, down, id)
  if (kept.state !== 'ready') throw new Error('not kept')
  const row = kept.value
  const changed = await updateCheckin(uid, row, { energy: 3, tags: [], note: 'Better' })
  expect(changed).toEqual({ state: 'ready', value: { ...row, energy: 3, tags: [], note: 'Better' } })
  await queueCheckin(uid, down, other)
  expect(await takeBackCheckin(uid, other)).toMatchObject({ state: 'ready' })
  expect(waitingCheckins(await outboxOf(uid))).toMatchObject([{ id, note: 'Better', at: row.at }])
})

test('sent again, one that waited leaves what another phone has said of it meanwhile', async () => {
  const id = uuidv4()
  const data = { id, at: noon.toISOString(), day, input: down }
  const send = (input = down, tried: CheckinInput[] = []) =>
    sendCheckin(uid, {
      id: '1',
      kind: 'checkin',
      key: id,
      queuedAt: '',
      tries: 0,
      held: false,
      data: { ...data, input, tried },
    })
  const stored = async () => (await listCheckins(uid, day)).rows
  await send()
  await backend
    .from('mood_checkins')
    .update({ note: 'The exam', tags: ['Study'] })
    .eq('id', id)
  // Its answer got lost.
  await send()
  expect(await stored()).toMatchObject([{ id, note: 'The exam', tags: ['Study'] }])
  const long = { ...down, tags: ['Work'], note: 'Long day' }
  await send(long, [down])
  expect(await stored()).toMatchObject([{ id, note: 'The exam\nLong day', tags: ['Study', 'Work'] }])
})

test('a mood that waited over a flight stays on the day on which it was said', async () => {
  const kept = await queueCheckin(uid, down, uuidv4())
  if (kept.state !== 'ready') throw new Error('not kept')
  expect(await outboxOf(uid)).toMatchObject([{ data: { day: kept.value.local_date } }])
  // Where the phone is by now, the same moment belongs to the day before.
  const said = { id: uuidv4(), at: noon.toISOString(), day: '2026-03-11', input: down }
  const waits = { id: '1', kind: 'checkin', key: said.id, queuedAt: '', tries: 0, held: false, data: said }
  expect(waitingCheckins([waits])).toMatchObject([{ id: said.id, local_date: said.day }])
  expect(await sendCheckin(uid, waits)).toEqual({ status: 'sent' })
  expect((await listCheckins(uid, said.day)).rows).toMatchObject([{ id: said.id, at: said.at }])
})

test('the last day comes newest first, fifty at most', async () => {
  await operate(
    `insert into mood_checkins (user_id, local_date, at, mood)
     select $1, '2026-03-10', '2026-03-10T08:00:00Z'::timestamptz + n * interval '1 minute', 'okay'
     from generate_series(1, 60) n`,
    [uid],
  )
  const { rows } = await checkinsSince(uid, '2026-03-10T08:05:00.000Z')
  expect([rows.length, rows[0]?.at, rows[49]?.at]).toEqual([50, '2026-03-10T09:00:00.000Z', '2026-03-10T08:11:00.000Z'])
})

test('tags are offered by use, and what waits shows before it is sent', () => {
  expect(tagsByUse([])).toEqual(CHECKIN_TAGS)
  const own = tagsByUse([{ tags: ['Sea'] }, { tags: ['Sleep'] }, { tags: ['Sleep'] }])
  expect([own.slice(0, 3), own.length]).toEqual([['Sleep', 'Sea', 'Work'], 13])

  const item = { id: 'a', key: 'b', queuedAt: '', tries: 0, held: false }
  const waiting = waitingCheckins([
    { ...item, kind: 'page', data: {} },
    { ...item, kind: 'checkin', data: { id: 'c', at: noon.toISOString(), input: down } },
  ])
  expect(waiting).toMatchObject([{ id: 'c', local_date: day, mood: 'down', note: null }])
})
