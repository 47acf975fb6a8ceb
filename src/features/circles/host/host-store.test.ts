import { backend } from '@/core/data/backend'
import { failureWords } from '@/core/data/failure-words'
import { newPerson } from '../../../../backend/testing'
import { DEFAULT_CHECKIN } from './host-rules'
import {
  CHECKIN_WORDS,
  loadHostDuties,
  loadHostPayloads,
  loadHostSettings,
  saveCheckin,
  savePost,
  saveTemplate,
} from './host-store'

test('the owner sets the host up, and members hear that they may not', async () => {
  const [me, bob] = await Promise.all([newPerson(), newPerson()])
  const made = await me.client
    .rpc('create_circle_v2', { circle_name: 'Crew' })
    .single<{ id: string; join_code: string }>()
  const circle = made.data?.id ?? ''
  await bob.client.rpc('join_circle', { code: made.data?.join_code })
  await backend.auth.signInWithPassword(me)
  expect(await loadHostDuties()).toEqual({ posts: { welcome: true, challenge: true }, templates: true })
  expect(await loadHostPayloads([circle])).toEqual({})

  const checkin = { ...DEFAULT_CHECKIN, enabled: true, days: [5, 1] }
  const began = [DEFAULT_CHECKIN]
  const off = [{ enabled: false, time: '18:00', day: 0 }]
  const club = { enabled: true, time: '18:15', day: 3 }
  for (const _again of [1, 2])
    expect(await saveCheckin(circle, me.id, checkin, began)).toMatchObject({ state: 'ready' })
  expect(await saveTemplate(circle, me.id, 'bookclub', club, off)).toMatchObject({ state: 'ready' })
  expect(await savePost(circle, me.id, 'welcome', true)).toEqual({ ok: true })
  expect(await saveCheckin(circle, me.id, { ...checkin, days: [] }, began)).toMatchObject({ state: 'failed' })
  // Another admin has turned it off since, moved it, and taken a day away.
  const byBob = { time: '07:00', days: ['5'], source: 'habit' }
  await me.client
    .from('circle_bot_settings')
    .update({ enabled: false, config: byBob })
    .match({ circle_id: circle, bot_slug: 'checkin' })
  const later = { ...checkin, time: '21:00' }
  expect(await saveCheckin(circle, me.id, later, [checkin])).toMatchObject({ why: 'newer' })
  expect(await saveCheckin(circle, me.id, { ...checkin, days: [1, 3, 5] }, [checkin])).toMatchObject({ state: 'ready' })
  const off7 = { enabled: false, time: '07:00', days: [5, 3] }
  expect((await loadHostSettings(circle)).checkin).toMatchObject(off7)
  expect(await saveCheckin(circle, me.id, checkin, [{ ...checkin, enabled: false }])).toMatchObject({ state: 'ready' })
  expect((await loadHostSettings(circle)).checkin).toMatchObject({ ...off7, enabled: true })
  expect(await saveTemplate(circle, me.id, 'gym', { ...club, time: '7:30' }, off)).toMatchObject({ state: 'failed' })

  await backend.auth.signInWithPassword(bob)
  expect(await loadHostSettings(circle)).toMatchObject({
    checkin: { enabled: true, time: '07:00' },
    posts: { welcome: true, challenge: false },
    templates: { bookclub: club, gym: { enabled: false } },
  })
  const refused = [
    await saveCheckin(circle, bob.id, { ...checkin, enabled: false }, [checkin]),
    await saveTemplate(circle, bob.id, 'gym', club, off),
  ]
  expect(refused.map((answer) => answer.state === 'failed' && failureWords(answer, CHECKIN_WORDS))).toEqual([
    'Only the owner or an admin can change the check in.',
    'Only the owner or an admin can change the check in.',
  ])
})
