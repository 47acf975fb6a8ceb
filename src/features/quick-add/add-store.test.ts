import { backend } from '@/core/data/backend'
import { loadStored } from '@/features/health/metrics-store'
import { newPerson } from '../../../backend/testing'
import { parseWeight, saveWeight } from './add-store'

test.each([
  ['72,5', 72.5],
  ['72.46 kg', 72.5],
  ['19', null],
  ['160lbs', null],
  ['160 LB', null],
  ['401', null],
  ['7.2.5', null],
  ['', null],
])('"%s" is a weight of %s', (text, kg) => expect(parseWeight(text)).toBe(kg))

test("taking a day's weight back leaves what was there before", async () => {
  const { email, password, id } = await newPerson()
  await backend.auth.signInWithPassword({ email, password })
  const day = '2026-03-10'
  const weight = async () => (await loadStored(id, day, day)).days.get(day)?.weight?.manual

  const first = await saveWeight(id, day, 72)
  const second = await saveWeight(id, day, 71.5)
  expect(await weight()).toBe(71.5)
  if (first.state !== 'ready' || second.state !== 'ready') throw new Error('not saved')
  await second.value.undo?.()
  expect(await weight()).toBe(72)
  await first.value.undo?.()
  expect(await weight()).toBeUndefined()

  // The line breaks once the weight has arrived, and the next press finds it there.
  const send = globalThis.fetch
  let isCut = false
  const line = jest.spyOn(globalThis, 'fetch').mockImplementation(async (url, init) => {
    const answer = isCut ? null : await send(url, init)
    isCut ||= init?.method === 'POST'
    return answer && !isCut ? answer : Promise.reject(new TypeError('Failed to fetch'))
  })
  expect(await saveWeight(id, day, 77)).toMatchObject({ state: 'failed' })
  line.mockRestore()
  const again = await saveWeight(id, day, 77)
  if (again.state === 'ready') await again.value.undo?.()
  expect(await weight()).toBeUndefined()
  // Its own answer may get lost, too: run once more, it leaves what was typed since.
  await saveWeight(id, day, 70)
  await first.value.undo?.()
  expect(await weight()).toBe(70)
})
