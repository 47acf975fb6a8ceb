import { backend } from '@/core/data/backend'
import { timeZone } from '@/core/days'
import { newPerson, operate } from '../../../backend/testing'
import { tellTimeZone } from './time-zone'

afterAll(() => backend.auth.stopAutoRefresh())

test('the server learns where somebody is', async () => {
  const { id, email, password } = await newPerson()
  await backend.auth.signInWithPassword({ email, password })
  await operate(`update accounts set timezone = 'Asia/Tokyo' where id = $1`, [id])
  await tellTimeZone(id)
  expect(await operate('select timezone from accounts where id = $1', [id])).toEqual([{ timezone: timeZone() }])
})
