import { backend } from '@/core/data/backend'
import { newPerson, operate } from '../../../../backend/testing'
import { loadMyBadges, readShowcase, setFeatured } from './badges-store'

test('three badges stand on the profile at most, and none that is retired', async () => {
  const [me, sara] = await Promise.all([newPerson(), newPerson()])
  await backend.auth.signInWithPassword(me)
  expect(await loadMyBadges(me.id)).toEqual({ badges: [], failed: false, showcaseReady: true })

  await operate('update accounts set longest_streak = 100, is_private = false where id = $1', [me.id])
  // Retired on every server, though this one doesn't say so.
  await operate(
    `insert into badges (id, name, description, icon, color) values ('social_builder', 'Builder', '', '', '')
     on conflict do nothing`,
  )
  await operate(`insert into user_badges (user_id, badge_id, is_featured) values ($1, 'social_builder', true)`, [me.id])
  const shown = async () => (await loadMyBadges(me.id)).badges.filter(({ featured }) => featured).map(({ id }) => id)
  expect([(await loadMyBadges(me.id)).badges.length, await shown()]).toEqual([5, []])
  await operate(`delete from user_badges where badge_id = 'social_builder' and user_id = $1`, [me.id])

  const ids = ['first_page', 'week_of_pages', 'month_of_pages', 'hundred_pages']
  const answers: unknown[] = []
  for (const id of ids) answers.push(await setFeatured(me.id, id, true))
  expect(answers).toEqual([null, null, null, 'You can show up to 3 badges.'])
  expect(await setFeatured(me.id, 'pact_kept', true)).toBe("Couldn't save that. Check your connection and try again.")
  expect(await setFeatured(me.id, 'first_page', false)).toBeNull()
  expect((await shown()).sort()).toEqual(['month_of_pages', 'week_of_pages'])

  await backend.auth.signInWithPassword(sara)
  const { badges, failed } = await readShowcase(me.id)
  expect([failed, badges.map(({ name }) => name).sort()]).toEqual([false, ['A month of pages', 'A week of pages']])
})
