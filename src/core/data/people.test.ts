import { newPerson } from '../../../backend/testing'
import { uuidv4 } from '../ids'
import { backend } from './backend'
import { loadPeople } from './people'

test('hundreds of people are named by addresses that no server finds too long', async () => {
  const [me, other] = await Promise.all([newPerson(undefined, 'Ada'), newPerson(undefined, 'Bo')])
  await backend.auth.signInWithPassword(me)
  const asked = jest.spyOn(globalThis, 'fetch')
  const people = await loadPeople([me.id, ...Array.from({ length: 400 }, uuidv4), other.id])
  const longest = Math.max(...asked.mock.calls.map(([address]) => String(address).length))
  asked.mockRestore()
  await backend.auth.stopAutoRefresh()
  expect([...(people?.values() ?? [])].map(({ display_name }) => display_name)).toEqual(['Ada', 'Bo'])
  expect(longest).toBeLessThan(6000)
})
