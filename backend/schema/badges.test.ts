import { newPerson, operate } from '../testing'

test('badges come by themselves, three are shown, and only to those who may see the profile', async () => {
  const [ann, bob] = await Promise.all([newPerson(), newPerson()])
  const page = { content: '<p>Hi</p>', date: new Date().toISOString().slice(0, 10) }
  await ann.client.from('journal_entries').insert(page)
  const mine = async () => (await ann.client.from('user_badges').select('badge_id').order('badge_id')).data
  expect(await mine()).toEqual([{ badge_id: 'first_page' }])
  expect((await ann.client.from('notifications').select('type, summary')).data).toEqual([
    { type: 'badge_earned', summary: 'You earned a badge: First page' },
  ])
  await operate('update accounts set longest_streak = 100 where id = $1', [ann.id])
  expect(await mine()).toHaveLength(4)
  expect((await ann.client.from('badges').select('id')).data).toHaveLength(4)

  await operate(
    `insert into badges (id, name, description, icon, color, retired) values ('old', 'Old', '', '', '', true) on conflict do nothing`,
  )
  await operate(`insert into user_badges (user_id, badge_id, is_featured) values ($1, 'old', true)`, [ann.id])
  const show = async (id: string, who = ann) => {
    const { data, error } = await who.client
      .from('user_badges')
      .update({ is_featured: true })
      .match({ user_id: ann.id, badge_id: id })
      .select('badge_id')
    return error?.code ?? data?.length
  }
  // One that is retired takes no place.
  expect([await show('first_page'), await show('week_of_pages'), await show('month_of_pages')]).toEqual([1, 1, 1])
  expect([await show('hundred_pages'), await show('first_page'), await show('week_of_pages', bob)]).toEqual([
    ...['23514', 1, 0],
  ])
  await operate(`update user_badges set is_featured = false where (user_id, badge_id) = ($1, 'old')`, [ann.id])
  expect(await show('old')).toBe('22023')
  expect((await ann.client.from('user_badges').insert({ user_id: ann.id, badge_id: 'pact_kept' })).error?.code).toBe(
    '42501',
  )

  const seen = async () => (await bob.client.rpc('showcased_badges', { _user_id: ann.id })).data?.length
  expect(await seen()).toBe(0)
  await ann.client.from('users').update({ is_private: false }).eq('id', ann.id)
  expect(await seen()).toBe(3)
  await ann.client.from('blocks').insert({ blocked_id: bob.id })
  expect(await seen()).toBe(0)
})
