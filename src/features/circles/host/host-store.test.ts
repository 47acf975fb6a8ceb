import { backend } from '@/core/data/backend'
import { newPerson } from '../../../../backend/testing'
import { DEFAULT_CHECKIN } from './host-rules'
import { loadHostDuties, loadHostPayloads, loadHostSettings, saveCheckin, savePost, saveTemplate } from './host-store'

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
  const club = { enabled: true, time: '18:15', day: 3 }
  for (const _again of [1, 2]) expect(await saveCheckin(circle, me.id, checkin)).toEqual({ ok: true })
  expect(await saveTemplate(circle, me.id, 'bookclub', club)).toEqual({ ok: true })
  expect(await savePost(circle, me.id, 'welcome', true)).toEqual({ ok: true })
  expect(await saveCheckin(circle, me.id, { ...checkin, days: [] })).toMatchObject({
    message: 'Pick at least one day.',
  })
  expect(await saveTemplate(circle, me.id, 'gym', { ...club, time: '7:30' })).toMatchObject({
    message: 'Pick a time first.',
  })

  await backend.auth.signInWithPassword(bob)
  expect(await loadHostSettings(circle)).toMatchObject({
    checkin: { ...checkin, days: [1, 5] },
    posts: { welcome: true, challenge: false },
    templates: { bookclub: club, gym: { enabled: false } },
  })
  expect([await saveCheckin(circle, bob.id, checkin), await saveTemplate(circle, bob.id, 'gym', club)]).toEqual([
    { ok: false, message: 'Only the owner or an admin can change the check in.' },
    { ok: false, message: 'Only the owner or an admin can change this.' },
  ])
})
