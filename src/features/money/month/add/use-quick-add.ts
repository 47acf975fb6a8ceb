import { type ComponentRef, type RefObject, useRef, useState } from 'react'
import { Keyboard, type TextInput } from 'react-native'
import type { Answer } from '@/core/data/answer'
import { useDraft } from '@/core/data/use-draft'
import { toast } from '@/ui/motion-kit'
import { onceStill } from '@/ui/once-still'
import { useAction } from '@/ui/screen-kit'
import { amountProblem, parseAmount } from '../../amounts'
import { addEntry, notTakenBack, takeBack } from '../../entries-store'
import { type MoneyEntryRecord, NEW_ENTRY, NO_TAP } from '../../records'
import { topAmounts } from '../../totals'
import type { Month } from '../use-month'

export type Kind = MoneyEntryRecord['kind']

/** What is typed. The day is the chosen one, or that of a tap which couldn't be saved; null for today. */
type Words = { amount: string; kind: Kind; day: string | null }
const NOTHING: Words = { amount: '', kind: 'spent', day: null }

type Paid = Pick<MoneyEntryRecord, 'amountMinor' | 'category' | 'kind'>
type Add = (id: string) => Promise<Answer<MoneyEntryRecord>>

export type QuickAddProps = {
  uid: string
  currency: string
  today: string
  /** The earlier day that a link has asked for. */
  asked: string | null
  month: Month
  moneyIn: boolean
  field: RefObject<ComponentRef<typeof TextInput> | null>
  /** Brings the card's beginning into view, where it says what was added. */
  onAdded: () => void
}

/** What the card that adds an entry keeps and writes. */
export function useQuickAdd({ uid, currency, today, asked, month, moneyIn, field, onAdded }: QuickAddProps) {
  const draftKey = `wendlow:money:add:${uid}`
  const action = useAction({ form: draftKey })
  const undoing = useAction({ perKey: true })
  /** Kept with the draft only beside an amount: alone they would file the next one wrongly. */
  const [set, setSet] = useState({ kind: NOTHING.kind, day: asked })
  const [category, setCategory] = useState<string | null>(null)
  /** It speaks of an amount in this currency. */
  const [hint, setHint] = useState<{ text: string; currency: string } | null>(null)
  const [saved, setSaved] = useState<{ entry: MoneyEntryRecord; undone: boolean } | null>(null)
  const savedId = useRef('')
  /** The way back that the last toast offers. */
  const offered = useRef<{ id: string; undo: () => unknown }>({ id: '', undo: () => {} })
  const done = (entry: MoneyEntryRecord, isTapped = false) => {
    const letGo = () => setCategory((now) => (now === entry.category ? null : now))
    setSaved({ entry, undone: false })
    savedId.current = entry.id
    if (!isTapped) {
      letGo()
      return onAdded()
    }
    // The page and what it offers stay where they are under a finger that may tap the next amount.
    if (category === entry.category) onceStill(letGo)
    offered.current = { id: entry.id, undo: () => undo(entry) }
    toast.show({ text: 'Added.', undo: offered.current.undo })
  }
  const undo = async (entry: MoneyEntryRecord) => {
    const gone = await takeBack(entry)
    if (gone.state !== 'ready') return gone
    if (offered.current.id === entry.id) toast.end(offered.current.undo)
    month.remove(entry.id)
    setSaved((now) => (now?.entry.id === entry.id ? { entry, undone: true } : now))
    return gone
  }
  /** What each has sent last: a list that brings it has saved it, though no answer came. */
  const sent = useRef<{ typed?: MoneyEntryRecord; tapped?: MoneyEntryRecord }>({})
  const arrived = (way: 'typed' | 'tapped') => () => {
    const entry = sent.current[way]
    action.say(null)
    if (entry) done(entry)
  }
  const draft = useDraft(draftKey, NOTHING, 'money_entries', arrived('typed'))
  const tapped = useDraft(`wendlow:money:again:${uid}`, NO_TAP, 'money_entries', arrived('tapped'))

  const { amount } = draft.value
  const typed = amount.trim() !== ''
  const now = typed ? draft.value : set
  const kind = moneyIn ? now.kind : 'spent'
  const dayOf = (one: string | null) => (one !== null && one < today ? one : today)
  const day = dayOf(now.day)
  const known = [...(month.recent ?? []), ...(month.entries ?? []).filter(({ id }) => !isIn(month.recent, id))]
  const inCurrency = known.filter((entry) => entry.currency === currency)
  const usualFor = (key: string) => (kind === 'spent' ? topAmounts(inCurrency, key, today) : [])

  /** `keep` gives the id that the words are sent with, and keeps both until they are stored. */
  const save = (
    key: string,
    words: Paid & { localDate: string },
    keep: (add: Add) => ReturnType<Add>,
    after?: () => void,
  ) => {
    undoing.say(null)
    setHint(null)
    // What was typed is cleared away after it.
    const isTapped = !after
    const add: Add = (id) => {
      const entry = { ...words, currency, note: null }
      sent.current[isTapped ? 'tapped' : 'typed'] = { ...NEW_ENTRY, ...entry, id }
      return addEntry(uid, id, entry)
    }
    return action.run(key, async () => {
      const added = await keep(add)
      if (added.state !== 'ready') return added
      month.place(added.value)
      after?.()
      done(added.value, isTapped)
      return added
    })
  }

  /** A tap on a category saves the typed amount under it. With none typed it chooses the category. */
  const pick = (key: string) => {
    if (action.busy !== null) return
    if (!typed) {
      action.say(null)
      setHint(null)
      setCategory(key === category ? null : key)
      if (key === category) return
      if (usualFor(key).length > 0) Keyboard.dismiss()
      else field.current?.focus()
      return
    }
    const amountMinor = parseAmount(amount, currency)
    if (amountMinor === null) {
      const tooLarge = amountProblem(amount, currency) === 'too_large'
      setHint({
        text: tooLarge ? "That's more than one entry can hold." : 'Use an amount like 1200 or 12.50.',
        currency,
      })
      field.current?.focus()
      return
    }
    // Tried once more in the morning, it is still that evening's.
    draft.change({ day })
    const keep = (add: Add) => draft.save((_, id) => add(id))
    // With the answer somebody may be typing elsewhere.
    Keyboard.dismiss()
    void save(key, { amountMinor, category: key, kind, localDate: day }, keep, () => setSet({ ...set, kind: 'spent' }))
  }

  /** One more of what was paid before. `place` tells the chips apart that offer it. */
  const addUsual = (place: 'again' | 'usual', category: string, amountMinor: number) => {
    if (action.busy !== null) return
    const pair = `${category}|${amountMinor}`
    // An amount that is typed above may wait there since another day.
    const localDate = dayOf(set.day)
    tapped.change({ pair: `${localDate}|${pair}` })
    const keep = (add: Add) => tapped.save((_, id) => add(id))
    void save(`${place}:${pair}`, { amountMinor, category, kind: 'spent', localDate }, keep)
  }

  const shown = saved && (saved.undone ? saved.entry : asStored(saved.entry, month))
  return {
    amount,
    typed,
    kind,
    day,
    category,
    hint: hint?.currency === currency ? hint.text : null,
    usual: category !== null && !typed ? usualFor(category) : [],
    busy: action.busy,
    error: action.error,
    pick,
    addUsual,
    type: (text: string) => {
      setHint(null)
      action.say(null)
      if (saved?.undone) setSaved(null)
      if (text.trim()) return draft.change({ ...now, amount: text })
      setSet({ ...set, kind: now.kind })
      draft.change({ ...NOTHING, amount: '' })
    },
    set: (part: Partial<Omit<Words, 'amount'>>) => {
      setSet({ ...set, kind: now.kind, ...part })
      if (typed) draft.change(part)
    },
    saved: shown && {
      entry: shown,
      undone: saved.undone,
      undoing: undoing.isBusy(shown.id),
      error: undoing.errorOf(shown.id),
      /** `what` names the entry where another one has been added meanwhile. */
      undo: async (what: string) => {
        const failed = notTakenBack(what)
        const isBack = await undoing.run(shown.id, () => undo(shown), { failed })
        if (!isBack && savedId.current !== shown.id) toast.show({ text: failed })
      },
    },
  }
}

const isIn = (entries: readonly MoneyEntryRecord[] | null | undefined, id: string) =>
  !!entries?.some((entry) => entry.id === id)

/** The entry as the lists have it by now; null once they don't have it any more. */
function asStored(entry: MoneyEntryRecord, { entries, recent, shows }: Month): MoneyEntryRecord | null {
  const found = [...(entries ?? []), ...(recent ?? [])].find(({ id }) => id === entry.id)
  return found ?? (shows(entry.localDate) ? null : entry)
}
