/*
 * Runs the money day source against the backend as a new, signed-in person. It reads the same day
 * twice, before and after amounts are hidden, so the two results differ by that setting alone.
 */
import { backend } from '@/core/data/backend'
import { keepCopy, readCopy } from '@/core/data/copies'
import { readDay } from '@/core/day/day-rows'
import { newPerson } from '../../../backend/testing'
import source from './day-source'
import { saveOptions } from './prefs-store'

test("a day's money as the server has it, and no figure while amounts are hidden", async () => {
  const me = await newPerson()
  await backend.auth.signInWithPassword(me)
  const day = '2026-03-10'
  const linesOf = (on: string) => readDay(me.id, on, [source])(source)
  const { data: coffee } = await backend.from('money_categories').insert({ name: 'Coffee' }).select('id').single()
  // 32,000 minor units are the Rs 320 expected below; the second entry overrides the amount with
  // 9,000,000, Rs 90,000.
  const entry = { local_date: day, amount_minor: 32000, currency: 'PKR', category: coffee?.id ?? '' }
  await backend.from('money_entries').insert([
    { ...entry, note: 'Rs 1,320 with Sara', kind: 'spent' },
    { ...entry, amount_minor: 9_000_000, note: 'Salary', kind: 'received' },
  ])
  const href = `/money?date=${day}`
  expect(await linesOf(day)).toMatchObject([
    { text: 'Spent Rs 320 on Coffee', detail: 'Rs 1,320 with Sara', emoji: '👛', href },
    { text: 'Received Rs 90,000', emoji: '💵', href, uncounted: true },
  ])
  // A kept copy would still hold the sum in plain words, so saving the option has to drop it.
  await keepCopy(me.id, `day:${day}`, ['Spent Rs 320 on Coffee'])
  await saveOptions(me.id, { hideAmounts: true })
  expect(await readCopy(me.id, `day:${day}`)).toBeNull()
  expect(await linesOf(day)).toMatchObject([
    { text: 'Spent Rs •••• on Coffee', detail: 'Rs •••• with Sara' },
    { text: 'Received Rs ••••' },
  ])
  // A day without entries gives no line at all, not one with a zero.
  expect(await linesOf('2026-03-11')).toEqual([])
})
