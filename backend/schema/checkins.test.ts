import { newPerson } from '../testing'

const day = { local_date: '2026-03-10', mood: 'down', note: 'Only mine' }

test('nobody else reads, writes or removes a check-in', async () => {
  const [ann, bob] = await Promise.all([newPerson(), newPerson()])
  const { data } = await ann.client.from('mood_checkins').insert(day).select('id').single()
  const theirs = () => bob.client.from('mood_checkins')

  expect((await theirs().select('id')).data).toEqual([])
  expect((await theirs().update({ note: 'x' }).eq('id', data?.id).select()).data).toEqual([])
  expect((await theirs().delete().eq('id', data?.id).select()).data).toEqual([])
  expect((await theirs().insert({ ...day, user_id: ann.id })).error?.code).toBe('42501')
  expect((await ann.client.from('mood_checkins').select('note')).data).toEqual([{ note: 'Only mine' }])
})

test.each([
  ['seven words', { tags: ['a', 'b', 'c', 'd', 'e', 'f', 'g'] }],
  ['a long note', { note: 'x'.repeat(281) }],
  ['an energy beyond the scale', { energy: 4 }],
])('%s is refused', async (_, fields) => {
  const { client } = await newPerson()
  expect((await client.from('mood_checkins').insert({ ...day, ...fields })).error?.code).toBe('23514')
})
