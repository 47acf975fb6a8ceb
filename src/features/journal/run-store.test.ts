import { backend } from '@/core/data/backend'
import { isoDay, shiftDay } from '@/core/days'
import { newPerson, operate } from '../../../backend/testing'
import { loadRun } from './run-store'

const today = isoDay(new Date())

test('a run is as long as it is, years too', async () => {
  const me = await newPerson()
  await backend.auth.signInWithPassword(me)
  expect(await loadRun(me.id, today)).toEqual({ written: false, days: 0 })
  await operate(`insert into journal_entries (user_id, date) select $1, $2::date - n from generate_series(0, 1200) n`, [
    me.id,
    today,
  ])
  expect(await loadRun(me.id, today)).toEqual({ written: true, days: 1201 })
  await backend.from('journal_entries').delete().eq('date', shiftDay(today, -5))
  expect(await loadRun(me.id, today)).toEqual({ written: true, days: 5 })
})
