/*
 * Holds the form for a new committee, kept as a draft per user, and saves it. Typing goes through
 * `change`, which clears old messages and keeps the form open; the values to store are derived
 * from the typed text on each render. `add` checks them, saves through the draft, and on success
 * puts the committee into the shared list before it closes the form.
 */
import { useState } from 'react'
import { useDraft } from '@/core/data/use-draft'
import { monthOf } from '@/core/days'
import { warn } from '@/ui/haptics'
import { useAction } from '@/ui/screen-kit'
import { amountProblem, parseAmount } from '../amounts'
import { nameOf } from '../name-of'
import { type Committee, memberCount, membersText } from './committee-rules'
import { addCommittee } from './committees-store'
import type { Committees } from './use-committees'

/**
 * Amount and members stay text, so half-typed input survives; parseAmount and memberCount read
 * them when needed.
 */
type Form = Pick<Committee, 'name' | 'every' | 'myTurn'> & {
  amount: string
  members: string
  /** Null for the first of this month. */
  startsOn: string | null
}

const EMPTY: Form = { name: '', amount: '', members: '', every: 'month', startsOn: null, myTurn: null }

/** A new committee as it is typed, and its saving. */
export function useAddCommittee(uid: string, today: string, { committees, currency, added }: Committees) {
  // Carries the user id, so two people on one device don't share a draft.
  const key = `wendlow:money:committee:draft:${uid}`
  const action = useAction({ form: key })
  const busy = action.busy !== null
  // Null until somebody opens, closes or types. Till then a running save or a restored draft
  // decides whether the form is open, and an empty list opens it whatever this says.
  const [asked, setAsked] = useState<boolean | null>(null)
  const draft = useDraft(key, EMPTY, 'money_committees', () => {
    action.say(null)
    setAsked(false)
  })
  const [last, setLast] = useState<Committee | null>(null)

  const form = draft.value
  const startsOn = form.startsOn ?? `${monthOf(today)}-01`
  const members = memberCount(form.members)
  // The start day and the rhythm don't count, as they have defaults.
  const blank = `${form.name}${form.amount}${form.members}`.trim() === '' && form.myTurn === null
  // A turn beyond the members counts as none: 8 of 6 gives null, and so does any turn while the
  // count can't be read.
  const myTurn = form.myTurn !== null && members !== null && form.myTurn <= members ? form.myTurn : null

  const done = (committee: Committee) => {
    setLast(committee)
    setAsked(false)
  }
  const change = (part: Partial<Form>) => {
    action.say(null)
    setLast(null)
    // It doesn't close under anybody's hands once an answer brings other committees.
    setAsked(true)
    draft.change(part)
  }

  // Without a name or a valid count it ends silently, which isComplete lets the form foresee. An
  // amount that can't be read is told at its own field.
  const add = async () => {
    const name = nameOf(form.name)
    if (!name || members === null) return
    const contributionMinor = parseAmount(form.amount, currency)
    if (contributionMinor === null) {
      warn()
      const isLarge = amountProblem(form.amount, currency) === 'too_large'
      action.say(isLarge ? "That's more than one entry can hold." : 'Use an amount like 5000 or 12.50.', 'amount')
      return
    }
    setLast(null)
    const { every } = form
    const write = async () => {
      const words = { name, contributionMinor, currency, members, every, startsOn, myTurn }
      // The draft supplies the id, so the write names the row that was set aside for this form.
      const saved = await draft.save((_, id) => addCommittee(uid, id, words))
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
    startsOn,
    members,
    myTurn,
    contributionMinor: parseAmount(form.amount, currency) ?? 0,
    blank,
    /** Whoever has begun one finds it open. */
    isOpen: committees?.length === 0 || (asked ?? (busy || draft.restored)),
    open: (open: boolean) => {
      setLast(null)
      setAsked(open)
    },
    busy,
    isComplete: form.name.trim() !== '' && form.amount.trim() !== '' && members !== null,
    errorAt: (key: string) => (action.errorAt === key ? action.error : null),
    last: committees?.some(({ id }) => id === last?.id) ? last : null,
    change,
    /** A turn that there no longer is isn't anybody's. */
    setMembers: (typed: string) => {
      // Going from 12 to 15 passes through "1", which is no count, so a turn 8 is kept; a count of
      // 6 clears it.
      const text = membersText(typed)
      const count = memberCount(text)
      change({ members: text, ...(count !== null && (form.myTurn ?? 0) > count && { myTurn: null }) })
    },
    add,
    startOver: () => {
      action.say(null)
      setAsked(false)
      void draft.drop()
    },
  }
}

export type AddCommittee = ReturnType<typeof useAddCommittee>
