import { isInFront } from '@/platform/app-state'
import { newPerson, type Person } from '../../../backend/testing'
import { readingTogether, readTogether } from './together'

jest.mock('@/platform/app-state', () => ({ isInFront: jest.fn(() => true) }))

const url = `${process.env.BACKEND_URL}/rest/v1`
let me: Person
let headers: Record<string, string>

beforeAll(async () => {
  me = await newPerson()
  const { data } = await me.client.auth.getSession()
  headers = {
    apikey: process.env.BACKEND_KEY ?? 'local-publishable-key',
    authorization: `Bearer ${data.session?.access_token}`,
  }
  await me.client.from('day_settings').insert({ user_id: me.id, suggestions: false })
  const todos = ['Rake', 'Sow', 'Reap'].map((title, at) => ({ user_id: me.id, title, sort_order: at }))
  expect((await me.client.from('todos').insert(todos)).error).toBeNull()
})

test('what is asked at once is read together, and answered as if it had been asked alone', async () => {
  const sent: string[] = []
  const fetchTogether = readingTogether((input, init) => {
    sent.push(String(input))
    return fetch(input, init)
  })
  const own = `user_id=eq.${me.id}`
  const paths = [
    `todos?select=title&${own}&order=sort_order.desc&limit=2`,
    `todos?select=title&${own}&or=(title.eq.Sow,title.eq.Reap)&title=neq.Reap`,
    `todos?select=title&${own}&title=eq.Plough`,
    `day_settings?select=suggestions&${own}`,
    `plan_members?select=plan_id,plans!inner(title)&${own}&plans.title=eq.None&plans.order=title`,
    // Nothing ties it to the person by itself: it is asked alone, and takes no other's rows along.
    `circle_away?select=id&${own}`,
    // A table that isn't there fails by itself.
    `no_such_table?select=id&${own}`,
    'monthly_themes?select=id&limit=1',
  ]
  const answersOf = (send: typeof fetch) =>
    Promise.all(
      paths.map(async (path) => {
        const answer = await send(`${url}/${path}`, { headers })
        return [answer.status, await answer.json()]
      }),
    )
  const alone = await answersOf(fetch)
  expect(alone.slice(0, 4)).toEqual([
    [200, [{ title: 'Reap' }, { title: 'Sow' }]],
    [200, [{ title: 'Sow' }]],
    [200, []],
    [200, [{ suggestions: false }]],
  ])

  const end = readTogether()
  expect(await answersOf(fetchTogether)).toEqual(alone)
  sent.length = 0
  expect(await answersOf(fetchTogether)).toEqual(alone)
  expect(sent).toHaveLength(4)
  end()
  sent.length = 0
  await answersOf(fetchTogether)
  expect(sent).toHaveLength(paths.length)

  // On a phone that was put away no clock goes on: there each is sent at once.
  jest.mocked(isInFront).mockReturnValue(false)
  readTogether()
  sent.length = 0
  const answers = answersOf(fetchTogether)
  expect(sent).toHaveLength(paths.length)
  expect(await answers).toEqual(alone)
})
