import { backend } from '@/core/data/backend'
import { uuidv4 } from '@/core/ids'
import { newPerson } from '../../../../backend/testing'
import { addEntry } from '../entries-store'
import { addFromRule, loadRecurring, stopRecurring } from '../repeat-store'
import { ruleIdOf, saveChanges } from './entry-changes'
import { formOf } from './entry-rules'

const ready = <T>(answer: { state: string; value?: T }): T => {
  if (answer.state !== 'ready') throw new Error(JSON.stringify(answer))
  return answer.value as T
}

test('what begins to repeat does so once, begins anew after it was stopped, and leaves alone what was not changed', async () => {
  const me = await newPerson()
  await backend.auth.signInWithPassword(me)
  const rulesOf = async () => ready(await loadRecurring(me.id, '2026-01-01')).rules
  const rent = { localDate: '2026-01-31', amountMinor: 5_000_000, currency: 'PKR', category: 'home', note: 'Rent' }
  const entry = ready(await addEntry(me.id, uuidv4(), { ...rent, paidWith: 'bank' }))

  const first = ready(await saveChanges(me.id, entry, { amount: '52,000', repeat: 'month' }, [formOf(entry)]))
  expect(first).toMatchObject({
    entry: { amountMinor: 5_200_000, note: 'Rent', paidWith: 'bank', category: 'home' },
    rule: { amountMinor: 5_200_000, every: 'month', dayOfMonth: 31, weekday: null, startsOn: '2026-02-01' },
  })
  // Chosen on a phone that hadn't read it yet.
  ready(await saveChanges(me.id, entry, { note: 'Rent', repeat: 'week' }, [formOf(entry)]))
  expect(await rulesOf()).toEqual([first.rule])

  ready(await stopRecurring(ruleIdOf(entry.id)))
  ready(await saveChanges(me.id, first.entry, { repeat: 'week' }, [formOf(entry)]))
  const rules = await rulesOf()
  expect(rules).toMatchObject([{ id: ruleIdOf(entry.id), every: 'week', weekday: 6, dayOfMonth: null }])

  // What comes from a rule never gives rise to another.
  const due = ready(await addFromRule(me.id, { ...first.rule, ...rules[0] } as never, '2026-02-07'))
  expect(ready(await saveChanges(me.id, due, { note: '', repeat: 'week' }, [formOf(due)]))).toMatchObject({
    entry: { note: null },
    rule: null,
  })
  expect(await rulesOf()).toHaveLength(1)
})
