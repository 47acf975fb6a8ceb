import { useState } from 'react'
import { useDraft } from '@/core/data/use-draft'
import { warn } from '@/ui/haptics'
import { useAction } from '@/ui/screen-kit'
import { useOnceStill } from '@/ui/use-once-still'
import { amountProblem, parseAmount } from '../amounts'
import type { OweRecord } from './owe-rules'
import { addOwe } from './owe-store'
import type { Owe } from './use-owe'

type Form = {
  direction: OweRecord['direction']
  person: string
  amount: string
  note: string
  /** The chosen day, or that of a press which couldn't be saved; null for today. */
  localDate: string | null
}

const EMPTY: Form = { direction: 'lent', person: '', amount: '', note: '', localDate: null }
const isBlank = ({ person, amount, note }: Form) => `${person}${amount}${note}`.trim() === ''

/** A new lent note as it is typed, and its saving. */
export function useAddOwe(uid: string, today: string, { currency, notes, added }: Owe) {
  const key = `wendlow:money:owe:draft:${uid}`
  const action = useAction({ form: key })
  const draft = useDraft(key, EMPTY, 'money_owe', () => action.say(null))
  /** Kept on the phone only beside words: alone they would file the next one wrongly. */
  const [set, setSet] = useState({ direction: EMPTY.direction, localDate: EMPTY.localDate })
  const [last, setLast] = useState<OweRecord | null>(null)

  // The rows that are settled one right after another stand below it.
  const goneId = useOnceStill(last && !notes?.some(({ id }) => id === last.id) ? last.id : null)

  const blank = isBlank(draft.value)
  const form = blank ? { ...EMPTY, ...set } : draft.value
  const day = form.localDate !== null && form.localDate < today ? form.localDate : today

  const done = (note: OweRecord) => {
    setSet({ direction: note.direction, localDate: null })
    setLast(note)
  }
  const change = (part: Partial<Form>) => {
    action.say(null)
    setLast(null)
    const next = { ...form, ...part }
    setSet({ direction: next.direction, localDate: part.localDate === undefined ? set.localDate : part.localDate })
    draft.change(isBlank(next) ? EMPTY : next)
  }

  const add = async () => {
    const problem = amountProblem(form.amount, currency)
    const amountMinor = parseAmount(form.amount, currency)
    if (problem || amountMinor === null) {
      warn()
      const words =
        problem === 'too_large' ? "That's more than one entry can hold." : 'Use an amount like 1200 or 12.50.'
      action.say(words, 'amount')
      return
    }
    setLast(null)
    draft.change({ localDate: day })
    const { direction, person, note } = form
    const write = async () => {
      const words = { direction, person, note, amountMinor, currency, localDate: day }
      const saved = await draft.save((_, id) => addOwe(uid, id, words))
      if (saved.state === 'ready') {
        added(saved.value)
        done(saved.value)
      }
      return saved
    }
    await action.run('add', write, { failed: { otherwise: "That didn't save. Try again." } })
  }

  return {
    form,
    day,
    change,
    add,
    busy: action.busy !== null,
    isComplete: form.person.trim() !== '' && form.amount.trim() !== '',
    errorAt: (key: string) => (action.errorAt === key ? action.error : null),
    /** What was added last, until it is gone or something else is typed. */
    last: last?.id === goneId ? null : last,
  }
}
