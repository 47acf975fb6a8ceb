import { useState } from 'react'
import { withValue } from '@/core/data/answer'
import { useChanges } from '@/core/data/use-changes'
import { useDraft } from '@/core/data/use-draft'
import { useLoad } from '@/core/data/use-load'
import { shiftDay } from '@/core/days'
import { forgetKeptPhoto } from '@/core/files/kept-photos'
import type { PickedPhoto } from '@/core/files/photo-store'
import { warn } from '@/ui/haptics'
import { goBack, useAction } from '@/ui/screen-kit'
import { amountText, parseAmount } from '../amounts'
import { deleteEntry, noteOf } from '../entries-store'
import type { MoneyEntryRecord } from '../records'
import { loadRecurring } from '../repeat-store'
import { NO_REPEAT, ruleIdOf, saveChanges } from './entry-changes'
import { type EntryForm, formOf } from './entry-rules'

export type Opened = {
  uid: string
  entry: MoneyEntryRecord
  today: string
  /** It is being deleted; null once that has failed. */
  onGoing: (entry: MoneyEntryRecord | null) => void
  onReload: () => Promise<void>
}

/** Under which the phone keeps what is changed of an entry. */
export const entryKey = (uid: string, id: string) => `wendlow:money:entry:draft:${uid}:${id}`

const NO_RECEIPT = { photo: null as PickedPhoto | null }

/** An entry as it is changed on its screen, and everything that is written from there. */
export function useEntryForm({ uid, entry, today, onGoing, onReload }: Opened) {
  const key = entryKey(uid, entry.id)
  const action = useAction({ form: key })
  const rules = useLoad(
    `money-rules:${uid}`,
    () => loadRecurring(uid, shiftDay(today, -6)),
    ['money_recurring', 'money_recurring_skips'],
    'money-rules',
  )
  const known = rules.data?.state === 'ready' ? rules.data.value.rules : []
  const rule = known.find(({ id }) => id === (entry.recurringId ?? ruleIdOf(entry.id)))
  const form = useChanges(key, formOf(entry, rule))
  /** A receipt that couldn't be attached: its paper may be gone by now. */
  const receipt = useDraft(`wendlow:money:receipt:draft:${uid}:${entry.id}`, NO_RECEIPT)
  const [saved, setSaved] = useState(false)
  const isChanged = Object.keys(form.changes).length > 0

  const change = (part: Partial<EntryForm>) => {
    action.say(null)
    setSaved(false)
    form.change(part)
  }

  const save = async () => {
    setSaved(false)
    const minor = parseAmount(form.value.amount, entry.currency)
    if (minor === null) {
      warn()
      action.say('Use an amount like 1200 or 12.50.', 'amount')
      return
    }
    // As it will be stored, so that it is known again when it comes back.
    form.change({ amount: amountText(minor, entry.currency), note: noteOf(form.value.note) ?? '' })
    const write = async () => {
      const stored = await form.save((changes, seen) => saveChanges(uid, entry, changes, seen))
      const made = stored.state === 'ready' ? stored.value?.rule : null
      if (made) {
        rules.change((data) =>
          withValue(data, ({ rules: others, skips }) => ({
            skips,
            rules: [...others.filter(({ id }) => id !== made.id), made],
          })),
        )
      }
      return stored
    }
    const done = await action.run('save', write, {
      failed: {
        [NO_REPEAT]: "Saved. The repeat didn't save, try again.",
        otherwise: 'Not saved. Check your connection and try again.',
      },
      after: () => setSaved(true),
    })
    // It may have arrived all the same.
    if (!done) await Promise.all([onReload(), rules.reload()])
  }

  const remove = async () => {
    onGoing(entry)
    const { photo } = receipt.value
    const done = await action.run('delete', () => deleteEntry(entry), {
      failed: "Couldn't delete it. Try again.",
      after: () => Promise.all([form.drop(), receipt.drop(), photo && forgetKeptPhoto(photo.uri)]),
      leave: () => goBack('/money'),
    })
    if (done) return
    onGoing(null)
    await onReload()
  }

  return {
    form,
    value: form.value,
    ready: form.ready,
    /** What was typed on an earlier visit stands in the fields. */
    resumed: form.restored && isChanged,
    saved: saved && !isChanged,
    rule,
    /** Until then nobody can say that it doesn't repeat. */
    rulesKnown: rules.data !== null || rules.failed,
    receipt,
    action,
    change,
    save,
    remove,
    startOver: () => {
      action.say(null)
      setSaved(false)
      void form.drop()
    },
  }
}

export type EntryFormState = ReturnType<typeof useEntryForm>
