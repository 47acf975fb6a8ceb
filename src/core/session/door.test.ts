import { store } from '@/platform/store'
import { newPerson, type Person } from '../../../backend/testing'
import { backend } from '../data/backend'
import { keepCopy, readCopy } from '../data/copies'
import { writeDraft } from '../data/drafts'
import { setFeatures } from '../joins'
import { doorCleared } from './door'
import { tellSession } from './follow'
import { withoutRenewal } from './kept-session'

let ann: Person
let ben: Person

const enter = async (person: Person) => {
  await backend.auth.signInWithPassword(person)
  await doorCleared()
}
const leave = async () => {
  await withoutRenewal(() => backend.auth.signOut())
  await doorCleared()
}

beforeAll(async () => {
  ;[ann, ben] = await Promise.all([newPerson(), newPerson()])
})

test('an answer that comes after somebody has left keeps nothing of them, and what they write still stays', async () => {
  await enter(ann)
  await keepCopy(ann.id, 'diary:2026-03-01', 'Rain')
  await leave()
  await keepCopy(ann.id, 'diary:2026-03-01', 'Rain')
  expect(await store.keys(`wendlow:copy:${ann.id}`)).toEqual([])
  expect(await writeDraft(`wendlow:diary:draft:${ann.id}:2026-03-02`, 'Half a word')).toBe(true)

  await enter(ann)
  await keepCopy(ann.id, 'diary:2026-03-01', 'Sun')
  expect((await readCopy(ann.id, 'diary:2026-03-01'))?.value).toBe('Sun')
})

test('whoever comes next hears nothing of the last person, though the app was killed in between', async () => {
  const said: string[] = []
  const joins = {
    keys: { session: ['wendlow:skin:photo-nudge'] },
    leaving: async () => void said.push('cleared'),
    session: async (userId: string) => void said.push(userId),
  }
  setFeatures({ joins: () => [joins], daySources: async () => [] })
  await leave()
  await keepCopy('carla', 'today', 'Hers')
  await store.setMany([
    ['wendlow:last-person', 'carla'],
    ['wendlow:skin:photo-nudge', '{}'],
  ])
  said.length = 0
  await backend.auth.signInWithPassword(ben)
  tellSession(ben.id)
  while (said.length < 2) await new Promise((done) => setTimeout(done, 5))
  expect(said).toEqual(['cleared', ben.id])
  expect([await readCopy('carla', 'today'), await store.get('wendlow:skin:photo-nudge')]).toEqual([null, null])
})

test('on a dead line they leave at once, also while their session is being renewed', async () => {
  await enter(ann)
  const kept = JSON.parse((await store.get('wendlow.session')) ?? '')
  await store.set('wendlow.session', JSON.stringify({ ...kept, expires_at: Math.floor(Date.now() / 1000) - 1 }))
  const line = jest.spyOn(globalThis, 'fetch').mockImplementation(
    (_input, init) =>
      new Promise((_resolve, reject) => {
        if (init?.signal?.aborted) reject(new Error('Aborted'))
        init?.signal?.addEventListener('abort', () => reject(new Error('Aborted')))
      }),
  )
  const began = Date.now()
  void backend.from('day_settings').select().then()
  while (line.mock.calls.length === 0) await new Promise((done) => setTimeout(done, 5))
  await leave()
  expect(Date.now() - began).toBeLessThan(1000)
  expect((await backend.auth.getSession()).data.session).toBeNull()
  line.mockRestore()
})
