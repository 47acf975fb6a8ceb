import { backend } from '@/core/data/backend'
import { uuidv4 } from '@/core/ids'
import { newPerson, type Person } from '../../../backend/testing'
import {
  addEntry,
  changeEntry,
  deleteEntry,
  type EntryWords,
  loadEntries,
  loadEntry,
  removeReceipt,
} from './entries-store'
import { loadPrefs, saveOptions, savePrefs } from './prefs-store'
import { dueItems } from './repeat-rules'
import { addFromRule, loadRecurring, saveRecurring, setRecurringPaused, skipRule, stopRecurring } from './repeat-store'

let me: Person

beforeAll(async () => {
  me = await newPerson()
  await backend.auth.signInWithPassword({ email: me.email, password: me.password })
})

const ready = <T>(answer: { state: string; value?: T }): T => {
  if (answer.state !== 'ready') throw new Error(JSON.stringify(answer))
  return answer.value as T
}
const lunch: EntryWords = { localDate: '2026-03-10', amountMinor: 50000, currency: 'pkr', category: 'food', note: null }

test('a switch leaves the currency alone that another phone has chosen', async () => {
  expect(ready(await loadPrefs(me.id))).toMatchObject({ currency: null, options: { showMoodLink: true } })
  ready(await saveOptions(me.id, { hideAmounts: true, hiddenBuiltins: ['fun', 'fun', 'gifts'] }))
  ready(await savePrefs(me.id, 'eur'))
  ready(await saveOptions(me.id, { eveningReminder: '21:00' }))
  // Whoever presses a switch may close the app right after.
  const asked = jest.spyOn(globalThis, 'fetch')
  ready(await saveOptions(me.id, { moneyIn: true }, null))
  expect(asked.mock.calls.map(([, init]) => init?.method)).toEqual(['POST'])
  asked.mockRestore()
  expect(ready(await loadPrefs(me.id))).toEqual({
    currency: 'EUR',
    options: {
      showMoodLink: true,
      hideAmounts: true,
      moneyIn: true,
      hiddenBuiltins: ['fun', 'gifts'],
      eveningReminder: '21:00:00',
    },
  })
})

test('an entry whose answer got lost is one entry with its newest words, and an edit keeps what it leaves out', async () => {
  const id = uuidv4()
  ready(await addEntry(me.id, id, { ...lunch, paidWith: 'cash' }))
  ready(await addEntry(me.id, id, { ...lunch, amountMinor: 55000, note: ' with Sara ' }))
  expect(
    ready(
      await changeEntry(id, { ...lunch, amountMinor: 56000 }, [{ ...lunch, amountMinor: 55000, note: 'with Sara' }]),
    ),
  ).toMatchObject({
    amountMinor: 56000,
    currency: 'PKR',
    paidWith: 'cash',
    note: null,
  })
  expect(ready(await loadEntries(me.id, '2026-03-01', '2026-03-31'))).toHaveLength(1)
  expect(ready(await deleteEntry({ id, receiptPath: null }))).toBe(true)
  expect(ready(await deleteEntry({ id, receiptPath: null }))).toBe(false)
  expect(await changeEntry(id, lunch, [lunch])).toMatchObject({ state: 'failed', why: 'gone' })
})

test('rent due on the 28th is added once from two phones, and moving it to the day it was paid asks for it no more', async () => {
  const rule = ready(
    await saveRecurring(me.id, uuidv4(), {
      ...lunch,
      every: 'month',
      dayOfMonth: 31,
      weekday: null,
      startsOn: '2026-01-01',
    }),
  )
  const asked = async (today: string) => {
    const { rules, skips } = ready(await loadRecurring(me.id, '2026-02-01'))
    return dueItems(rules, ready(await loadEntries(me.id, '2026-02-01', today)), skips, today).map(({ date }) => date)
  }
  expect(await asked('2026-03-02')).toEqual(['2026-02-28'])
  const both = await Promise.all([addFromRule(me.id, rule, '2026-02-28'), addFromRule(me.id, rule, '2026-02-28')])
  const [entry] = both.map(ready)
  expect(new Set(both.map((one) => ready(one).id)).size).toBe(1)
  ready(await changeEntry(entry?.id ?? '', { localDate: '2026-03-03' }, [{ localDate: '2026-02-28' }]))
  expect(await asked('2026-03-04')).toEqual([])
  expect(await asked('2026-03-31')).toEqual(['2026-03-31'])
  ready(await skipRule(me.id, rule.id, '2026-03-31'))
  ready(await skipRule(me.id, rule.id, '2026-03-31'))
  expect(await asked('2026-03-31')).toEqual([])
  ready(await setRecurringPaused(rule.id, true))
  ready(await stopRecurring(rule.id))
  expect(ready(await loadRecurring(me.id, '2026-02-01')).rules).toEqual([])
  const { id, pausedAt: _paused, endedAt: _ended, ...words } = rule
  expect(ready(await saveRecurring(me.id, id, words))).toEqual(rule)
})

test('a month of more entries than the server answers with at once is read whole', async () => {
  const many = Array.from({ length: 1003 }, () => ({ local_date: '2025-07-05', amount_minor: 100, currency: 'EUR' }))
  await backend.from('money_entries').insert(many)
  const found = ready(await loadEntries(me.id, '2025-07-01', '2025-07-31'))
  expect(new Set(found.map(({ id }) => id)).size).toBe(1003)
})

test('a receipt that is removed takes none along that another phone has put in its place', async () => {
  const [older, newer] = [`${me.id}/2026-01-05-a.jpg`, `${me.id}/2026-01-05-b.jpg`]
  const entry = ready(await addEntry(me.id, uuidv4(), lunch))
  const receipt = async () => ready(await loadEntry(entry.id))?.receiptPath
  await backend.from('money_entries').update({ receipt_path: newer }).eq('id', entry.id)
  ready(await removeReceipt({ id: entry.id, receiptPath: older }))
  expect(await receipt()).toBe(newer)
  ready(await removeReceipt({ id: entry.id, receiptPath: newer }))
  expect(await receipt()).toBeNull()
})
