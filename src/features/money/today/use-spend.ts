import { useRef, useState } from 'react'
import { type Answer, withValue } from '@/core/data/answer'
import { useDraft } from '@/core/data/use-draft'
import { useLoad } from '@/core/data/use-load'
import { shiftDay } from '@/core/days'
import { toast } from '@/ui/motion-kit'
import { onceStill } from '@/ui/once-still'
import { useAction } from '@/ui/screen-kit'
import { useOnceStill } from '@/ui/use-once-still'
import { CATEGORIES } from '../categories'
import { useCategories } from '../categories-store'
import { addEntry, loadEntry, loadPaid, notTakenBack, takeBack } from '../entries-store'
import { usePrefs } from '../prefs-store'
import { type MoneyEntryRecord, NEW_ENTRY, NO_TAP } from '../records'
import { topAmounts } from '../totals'

const DAYS = 60

const deleteAsStored = async (id: string): Promise<Answer<unknown>> => {
  // It may have got a receipt meanwhile, which goes with it.
  const stored = await loadEntry(id)
  return stored.state === 'ready' && stored.value ? takeBack(stored.value) : stored
}

/** What Today's card offers, and the entries that it makes. Null while there is nothing to offer. */
export function useSpend(uid: string, today: string) {
  const prefs = usePrefs()
  const categories = useCategories(uid)
  const paid = useLoad(
    uid ? `money-paid:${uid}:${today}` : null,
    () => loadPaid(uid, shiftDay(today, 1 - DAYS), today),
    ['money_entries'],
  )
  // Each tap changes which amounts are usual: none moves under the next one.
  const shown = useOnceStill(paid.data ?? undefined)
  const draftKey = `wendlow:money:today:${uid}`
  const adding = useAction({ form: draftKey })
  const undoing = useAction({ perKey: true })
  const [picked, setPicked] = useState<string | null>(null)
  const [last, setLast] = useState<{ entry: MoneyEntryRecord; undone: boolean; isListed?: boolean } | null>(null)
  const lastId = useRef('')
  /** Calls off what takes the amounts away once nobody taps them any more. */
  const leaving = useRef<(() => void) | null>(null)
  const done = (entry: MoneyEntryRecord) => {
    setLast({ entry, undone: false })
    lastId.current = entry.id
    leaving.current?.()
    leaving.current = onceStill(() => {
      leaving.current = null
      setPicked(null)
    })
  }
  /** What was sent last: once its table was read again it is saved, though no answer came. */
  const sent = useRef<MoneyEntryRecord | null>(null)
  const tapped = useDraft(draftKey, NO_TAP, 'money_entries', () => {
    adding.say(null)
    if (sent.current) done(sent.current)
  })

  const isListed = paid.data?.state === 'ready' && paid.data.value.some(({ id }) => id === last?.entry.id)
  // Deleted on its own page meanwhile, it isn't there to be taken back.
  if (last && isListed !== !!last.isListed && !undoing.isBusy(last.entry.id)) {
    setLast(isListed || last.undone ? { ...last, isListed } : null)
  }

  const settings = prefs.data?.state === 'ready' ? prefs.data.value : null
  const currency = settings?.currency
  if (!settings || !currency || shown?.state !== 'ready' || !categories.data) return null

  const own = categories.data.state === 'ready' ? categories.data.value : []
  const offered = [
    ...CATEGORIES.filter(({ key }) => !settings.options.hiddenBuiltins.includes(key)),
    ...own.filter(({ archived }) => !archived),
  ]
  const recent = shown.value.filter((entry) => entry.currency === currency)
  const usualFor = (category: string) => topAmounts(recent, category, today, { days: DAYS })
  const category = offered.find(({ key }) => key === picked) ?? null

  const pay = async (amountMinor: number) => {
    if (!category || adding.busy !== null) return
    undoing.say(null)
    const pair = `${category.key}|${amountMinor}`
    tapped.change({ pair: `${today}|${pair}` })
    const words = {
      localDate: today,
      amountMinor,
      currency,
      category: category.key,
      note: null,
      kind: 'spent' as const,
    }
    const write = async () => {
      const added = await tapped.save((_, id) => {
        sent.current = { ...NEW_ENTRY, ...words, id }
        return addEntry(uid, id, words)
      })
      if (added.state === 'ready') {
        paid.change((data) => withValue(data, (entries) => [added.value, ...entries]))
        done(added.value)
      }
      return added
    }
    await adding.run(pair, write)
  }

  return {
    currency,
    hidesAmounts: settings.options.hideAmounts,
    own,
    offered,
    category,
    usual: category ? usualFor(category.key) : [],
    /** Answers whether there are amounts to tap; else the category's has to be typed. */
    pick: (key: string): boolean => {
      adding.say(null)
      undoing.say(null)
      // Whoever taps it again after an amount wants another one.
      const isPaid = leaving.current !== null
      leaving.current?.()
      leaving.current = null
      const isUsual = (isPaid || key !== picked) && usualFor(key).length > 0
      setPicked(isUsual ? key : null)
      return isUsual || key === picked
    },
    pay,
    adding,
    last: last?.entry.localDate === today ? last : null,
    isUndoing: !!last && undoing.isBusy(last.entry.id),
    undoError: last && undoing.errorOf(last.entry.id),
    /** `what` names the entry where another one has been added meanwhile. */
    undo: async (what: string) => {
      if (!last || last.undone) return
      const { entry } = last
      const failed = notTakenBack(what)
      const isBack = await undoing.run(entry.id, () => deleteAsStored(entry.id), {
        failed,
        after: () => setLast((now) => (now?.entry.id === entry.id ? { entry, undone: true } : now)),
      })
      if (!isBack && lastId.current !== entry.id) toast.show({ text: failed })
    },
  }
}
