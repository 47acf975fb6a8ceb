import { backend } from '@/core/data/backend'
import { isoDay, shiftDay } from '@/core/days'
import { newPerson, type Person } from '../../../../backend/testing'
import { muteUntil, setMute } from '../circle-mutes'
import { saveDiaryShare } from '../diary-shares'
import { loadCircle } from './circle-store'

const today = isoDay(new Date())

/** Zoe's circle with Ann in it, its habit and both their ticks. */
async function crew() {
  const [zoe, ann] = await Promise.all([newPerson(undefined, 'Zoe'), newPerson(undefined, 'Ann')])
  const made = await zoe.client
    .rpc('create_circle_v2', { circle_name: 'Crew' })
    .single<{ id: string; join_code: string }>()
  const { id = '', join_code: code = '' } = made.data ?? {}
  await ann.client.rpc('join_circle', { code })
  for (const name of ['Read', 'Walk']) {
    await zoe.client.from('circle_habits').insert({ circle_id: id, name, source: name === 'Walk' ? 'walk' : null })
  }
  const habit = await zoe.client.from('circle_habits').select('id').eq('name', 'Walk').single<{ id: string }>()
  const tick = (who: Person, local_date: string) =>
    who.client.from('circle_habit_checkins').insert({ habit_id: habit.data?.id, user_id: who.id, local_date })
  await Promise.all([tick(zoe, today), tick(ann, today), tick(ann, shiftDay(today, -5))])
  await ann.client.rpc('set_circle_away', { _circle: id, _until: null, _note: 'With my mother', _today: today })
  return { id, code, zoe, ann }
}

test('a circle comes with its members, its habit, and who did it or is away', async () => {
  const { id, code, zoe, ann } = await crew()
  await backend.auth.signInWithPassword(zoe)
  expect(await loadCircle(zoe.id, id)).toEqual({
    id,
    name: 'Crew',
    joinCode: code,
    kind: 'general',
    visibility: 'private',
    size: { mode: 'close', cap: 8 },
    memberCount: 2,
    members: [
      { id: zoe.id, displayName: 'Zoe', username: expect.any(String), role: 'owner' },
      { id: ann.id, displayName: 'Ann', username: expect.any(String), role: 'member' },
    ],
    myRole: 'owner',
    heir: 'Ann',
    habit: { id: expect.any(String), name: 'Walk', detail: null, source: 'walk' },
    ticks: expect.arrayContaining([
      { userId: zoe.id, date: today },
      { userId: ann.id, date: today },
    ]),
    away: [{ userId: ann.id, from: today, until: null, note: 'With my mother' }],
    mutedUntil: null,
    readsDiary: false,
  })
  await Promise.all([setMute(zoe.id, id, muteUntil(null)), saveDiaryShare(zoe.id, id, true)])
  expect(await loadCircle(zoe.id, id)).toMatchObject({ mutedUntil: expect.stringMatching(/^2999/), readsDiary: true })
  // That is nobody else's business.
  await backend.auth.signInWithPassword(ann)
  expect(await loadCircle(ann.id, id)).toMatchObject({ mutedUntil: null, readsDiary: false })
})

test('whoever was removed meets it like any stranger', async () => {
  const { id, zoe, ann } = await crew()
  await backend.auth.signInWithPassword(ann)
  expect(await loadCircle(ann.id, id)).toMatchObject({ myRole: 'member', ticks: { length: 2 } })
  await zoe.client.from('circle_members').delete().match({ circle_id: id, user_id: ann.id })
  expect(await loadCircle(ann.id, id)).toBeNull()
})
