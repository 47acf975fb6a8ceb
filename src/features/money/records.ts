/** Whatever isn't known to have come in was spent. */
export const toKind = (stored: string): 'spent' | 'received' => (stored === 'received' ? 'received' : 'spent')

/** One thing that was spent or received. */
export type MoneyEntryRecord = {
  /** Made on the phone. */
  id: string
  localDate: string
  kind: 'spent' | 'received'
  amountMinor: number
  /** Its own for ever, whatever currency the person changes to. */
  currency: string
  category: string
  note: string | null
  receiptPath: string | null
  createdAt: string
  paidWith: string | null
  /** The repeating item that it was added from, and the due day that it settles. */
  recurringId: string | null
  dueOn: string | null
}

/** What an entry doesn't have when it is added. */
export const NEW_ENTRY = { receiptPath: null, createdAt: '', paidWith: null, recurringId: null, dueOn: null }

/** A usual amount that was tapped: as a form's words it is known again while no answer comes. */
export const NO_TAP = { pair: '' }

/** What falls due every week or month. It adds nothing by itself. */
export type MoneyRule = {
  id: string
  amountMinor: number
  currency: string
  category: string
  note: string | null
  every: 'week' | 'month'
  dayOfMonth: number | null
  weekday: number | null
  startsOn: string
  pausedAt: string | null
  endedAt: string | null
}

/** A due day that was let go. */
export type RuleSkip = { recurringId: string; localDate: string }

export type MoneyOptions = {
  showMoodLink: boolean
  hideAmounts: boolean
  /** Also what comes in. */
  moneyIn: boolean
  hiddenBuiltins: string[]
  /** "21:00:00", or null for none. */
  eveningReminder: string | null
}

export const DEFAULT_OPTIONS: MoneyOptions = {
  showMoodLink: true,
  hideAmounts: false,
  moneyIn: false,
  hiddenBuiltins: [],
  eveningReminder: null,
}

/** `currency` is null until the person has chosen one. */
export type MoneyPrefs = { currency: string | null; options: MoneyOptions }
