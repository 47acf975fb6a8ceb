import { useState } from 'react'
import { useDraft } from '@/core/data/use-draft'
import type { CircleMember } from '@/features/circles/members/members-store'
import { useAction } from '@/ui/screen-kit'
import { FAILED } from './bill-words'
import { createBill } from './bills-store'
import { EMPTY_FORM, inFormOrder, isBlank, readForm } from './form-rules'
import type { Bills } from './use-bills'

const NOBODY: CircleMember[] = []

/** A new bill as it is typed, and its saving. `ownCurrency` is the one of the person's money. */
export function useBillForm(circleId: string, uid: string, { data, load }: Bills, ownCurrency: string | null) {
  const key = `wendlow:bills:draft:${uid}:${circleId}`
  const [isOpen, setOpen] = useState(false)
  const action = useAction({ form: key, shown: isOpen, close: () => setOpen(false) })
  const draft = useDraft(key, EMPTY_FORM, 'circle_bills', () => {
    action.say(null)
    setOpen(false)
  })
  /** The currency of the last one stays for the next. */
  const [lastCurrency, setLastCurrency] = useState<string | null>(null)

  const form = draft.value
  const members = inFormOrder(data?.members ?? NOBODY, uid)
  const read = readForm(form, { uid, members, currency: lastCurrency ?? ownCurrency })

  const save = () => {
    const { bill } = read
    if (!bill) return
    const write = async (id: string) => {
      const created = await createBill({ id, circleId, ...bill })
      // The form closes over a list that has it: somebody would add it once more.
      if (created.state === 'ready') await load.reload()
      return created
    }
    return action.run('save', () => draft.save((_, id) => write(id)), {
      failed: FAILED.create,
      after: () => setLastCurrency(bill.currency),
      close: () => setOpen(false),
    })
  }

  return {
    isOpen,
    form,
    members,
    ...read,
    error: action.error,
    busy: action.busy !== null,
    /** With the currency that the form names: the next opening may know of another one. */
    change: (part: Partial<typeof form>) => draft.change({ currency: read.currency, ...part }),
    save,
    open: () => {
      // Choices that were made beside no words belong to no bill.
      if (draft.ready && isBlank(form)) void draft.drop()
      setOpen(true)
    },
    close: () => {
      action.say(null)
      setOpen(false)
    },
  }
}

export type NewBillForm = ReturnType<typeof useBillForm>
