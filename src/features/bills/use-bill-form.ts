import { useState } from 'react'
import { useDraft } from '@/core/data/use-draft'
import type { CircleMember } from '@/features/circles/members/members-store'
import { useArrived } from '@/features/money/use-arrived'
import { useAction } from '@/ui/screen-kit'
import { FAILED } from './bill-words'
import { createBill } from './bills-store'
import { type BillForm, EMPTY_FORM, inFormOrder, isBlank, isSameBill, readForm } from './form-rules'
import type { Bills } from './use-bills'

const NOBODY: CircleMember[] = []

/** A new bill as it is typed, and its saving. `ownCurrency` is the one of the person's money. */
export function useBillForm(circleId: string, uid: string, { data, load }: Bills, ownCurrency: string | null) {
  const draft = useDraft(`wendlow:bills:draft:${uid}:${circleId}`, EMPTY_FORM)
  const action = useAction()
  const [isOpen, setOpen] = useState(false)
  /** The currency of the last one stays for the next. */
  const [lastCurrency, setLastCurrency] = useState<string | null>(null)
  /** What a try without success has sent. */
  const [tried, setTried] = useState<BillForm | null>(null)

  const form = draft.value
  const members = inFormOrder(data?.members ?? NOBODY, uid)
  const read = readForm(form, { uid, members, currency: lastCurrency ?? ownCurrency })

  const saved = (currency: string) => {
    setLastCurrency(currency)
    setTried(null)
    setOpen(false)
  }
  // Whoever mends the words of a failed try means that bill: the next press writes them over it.
  const isMending = tried !== null && tried !== form
  useArrived(draft, data?.bills ?? null, {
    waits: isBlank(form) || action.busy !== null || isMending,
    isSame: (bill) => read.bill !== null && isSameBill(read.bill, bill),
    onArrived: ({ currency }) => {
      action.say(null)
      saved(currency)
    },
  })

  const save = async () => {
    const { bill } = read
    if (!bill) return
    const write = async () => {
      const answer = await createBill({ id: draft.idFor(), circleId, ...bill })
      // An earlier try has arrived and was closed since: what is typed now can only be the next one.
      if (answer.state === 'failed' && answer.message.includes('bill:closed')) await draft.drop({ ...form })
      return answer
    }
    const after = async () => {
      saved(bill.currency)
      await draft.drop(form)
      await load.reload()
    }
    if (!(await action.run('save', write, { failed: FAILED.create, after }))) setTried(form)
  }

  return {
    isOpen,
    form,
    members,
    ...read,
    error: action.error,
    busy: action.busy !== null,
    change: draft.change,
    save,
    open: () => {
      // Choices that were made beside no words belong to no bill.
      if (draft.ready && isBlank(form)) void draft.drop()
      action.say(null)
      setOpen(true)
    },
    close: () => {
      action.say(null)
      setTried(null)
      setOpen(false)
    },
  }
}

export type NewBillForm = ReturnType<typeof useBillForm>
