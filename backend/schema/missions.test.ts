import { randomUUID } from 'node:crypto'
import { newPerson, operate } from '../testing'

/** A theme of its own region and month for each test, with so many missions. */
async function newTheme(month: string, missions: number, published = true): Promise<string[]> {
  const rows = await operate<{ id: string }>(
    `with theme as (
       insert into monthly_themes (month, slug, title, accent_light, accent_dark, published_at)
       values ($1, 'test', '{"en": "Test"}', '#aa5500', '#ffaa55', case when $3 then now() end) returning id
     )
     insert into mission_defs (theme_id, slug, sort, title, kind)
     select id, 'm' || n, n, '{"en": "Try it"}', 'once' from theme, generate_series(1, $2) n returning id`,
    [month, missions, published],
  )
  return rows.map(({ id }) => id)
}

test('three missions at once, and on the 1st three new ones', async () => {
  const [ann, bob] = await Promise.all([newPerson(), newPerson()])
  const [march, april] = [await newTheme('2031-03-01', 4), await newTheme('2031-04-01', 3)]
  const go = async (mission_id: string | undefined, more: object = {}) => {
    const row = { mission_id, user_id: ann.id, state: 'active', challenge_id: null, done_on: null, ...more }
    const { error } = await ann.client
      .from('mission_progress')
      .upsert(row as never, { onConflict: 'user_id,mission_id' })
    return error && (error.message.startsWith('mission:') ? error.message : error.code)
  }
  // At the same moment too only three get through.
  const four = await Promise.all(march.map((id) => go(id)))
  expect(four.filter((answer) => answer === null)).toHaveLength(3)
  expect(four.filter((answer) => answer === 'mission:limit')).toHaveLength(1)
  const [left = 0] = four.flatMap((answer, at) => (answer ? [at] : []))
  // A lost answer: the last one that was allowed is sent again.
  expect(await go(march[(left + 1) % 4])).toBeNull()
  expect(await go(march[left])).toBe('mission:limit')

  expect(await Promise.all(april.map((id) => go(id)))).toEqual([null, null, null])

  expect(await go(march[(left + 1) % 4], { state: 'done', done_on: '2031-03-31' })).toBeNull()
  expect(await go(march[left])).toBeNull()

  // Somebody else's challenge is nothing to count on, and nobody sees what another one tries.
  const challenge = { id: randomUUID(), title: 'Walk', kind: 'days', target: 3, starts_on: '2031-03-01' }
  expect((await bob.client.from('challenges').insert({ ...challenge, ends_on: '2031-03-30' })).error).toBeNull()
  expect(await go(march[left], { challenge_id: challenge.id })).toBe('42501')
  expect((await bob.client.from('mission_progress').select()).data).toEqual([])
})

test('a theme is read and tried once it is published, and nobody but the operator writes it', async () => {
  const ann = await newPerson()
  const [hidden] = await newTheme('2031-05-01', 1, false)
  const read = async () => [
    (await ann.client.from('monthly_themes').select('id').eq('month', '2031-05-01')).data?.length,
    (await ann.client.from('mission_defs').select('id').eq('id', `${hidden}`)).data?.length,
  ]
  expect(await read()).toEqual([0, 0])
  const trying = () => ann.client.from('mission_progress').insert({ mission_id: `${hidden}` })
  expect((await trying()).error?.message).toBe('mission:unknown')
  await operate(`update monthly_themes set published_at = now() where month = '2031-05-01'`)
  expect(await read()).toEqual([1, 1])
  expect((await trying()).error).toBeNull()
  const change = await ann.client.from('monthly_themes').update({ slug: 'mine' }).eq('month', '2031-05-01')
  expect(change.error?.code).toBe('42501')
})
