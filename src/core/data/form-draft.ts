import { hasMouse } from '@/platform/pointer'
import { uuidOf, uuidv4 } from '../ids'
import { textMark } from '../text-mark'
import { type Answer, failed } from './answer'
import { changed, onRead, readsOf, type TableName } from './changed'
import { clearDraft, readDraft, writeDraft } from './drafts'
import { linesFrom, typedBehind } from './entered-lines'
import { isSame } from './same'
import { cover, isWaiting, latestId, lookFor, maybeRead, onSent, recall, type Sent, sentSomething } from './unanswered'

/** No change is on the screen alone for longer. */
const AFTER_MS = 400
/**
 * So long it takes to shut a form's fields on a slow phone. What a finger still tells then would be an entry of its own. Who has a
 * keyboard presses the next key while Enter is still down.
 */
const SHUTTING_MS = hasMouse ? 0 : 80
/** So long a slow phone's field may still tell the words that have left it. */
const EMPTYING_MS = hasMouse ? 0 : 300
/** Nobody has seen sooner that words are back in a line: who types there goes on with the next entry. */
const SEEN_AFTER_MS = 600

export type FormState<T> = {
  value: T
  /** The phone has looked for a draft. What is typed before that lies over it. */
  ready: boolean
  /** Something typed earlier was found. */
  restored: boolean
  /** The phone couldn't store the draft: what is on the screen is nowhere else. */
  unkept: boolean
  /** On their way by `save`: the fields are shut. */
  saving: boolean
}

/** Where the form's row ends: its table, with the column of the id where that isn't "id". */
export type Makes = TableName | `${TableName}.${string}`

/** Words that got no answer, and whose row is there after all. */
export type Arrived<T> = {
  words: T
  id: string
  /** Sent on an earlier visit they aren't: the form was only just opened, and stays. */
  isAwaited: boolean
}

/** What a store answers; older ones say `ok`, and not whether an answer came. */
type Outcome = Answer<unknown> | { ok: boolean }

type Kept<T> = Partial<T> & {
  draftId?: string
  /** A mark of the words that were sent last and got no answer. Forms have fields of their own called "tried". */
  draftTried?: string
  /** Other words were sent before those: a row that is there may hold either. */
  draftCorrects?: boolean
  /** What was sent, for `unanswered` to know it again. */
  draftSent?: Sent
  /** Which words of a line are entries of their own. What stands behind them is the next one. */
  draftLines?: T[]
}

type Tell<T> = (arrived: Arrived<T>) => void

const finders = new Set<(table: TableName, id: string) => void>()
/** Tells of each row that stands there though its words got no answer, whichever form has looked for it. */
export function onFound(listener: (table: TableName, id: string) => void): () => void {
  finders.add(listener)
  return () => void finders.delete(listener)
}

/** What became of the words that were sent last. */
type LastTry =
  /** None were, or they are saved. */
  | { is: 'none' }
  | { is: 'refused' }
  | {
      /** No answer came: their row may be there all the same. */
      is: 'unanswered'
      mark: string
      /** Other words were sent before those: the row may hold either. */
      corrects: boolean
      /** They were sent on an earlier visit, and nobody has looked for the row yet. */
      isEarlier: boolean
    }

const markOf = (value: object) => textMark(JSON.stringify(value))

const isDone = (answer: Outcome) => ('ok' in answer ? answer.ok : answer.state === 'ready')

/**
 * A form's words while they aren't saved; `useDraft` gives them to a screen. `isWithdrawn`: its row can't be corrected, and
 * `addOnce` withdraws it for newer words. It goes on under its id then, so that the first words are always found.
 */
export function openDraft<T extends object>(
  key: string,
  first: T,
  makes?: Makes,
  isWithdrawn = false,
  /** What was found with what was typed before that, `typed` being the fields that were: usually that lies over it. */
  joined = (found: T, typed: Partial<T>): T => ({ ...found, ...typed }),
  /** Each press is an entry of its own, and empties it for the next one. Other forms show their words until those are saved. */
  isLine = true,
) {
  let initial = first
  const lines = () => linesFrom(initial)
  let state: FormState<T> = { value: initial, ready: false, restored: false, unkept: false, saving: false }
  const [table, by = 'id'] = (makes?.split('.') ?? []) as [TableName, string?]
  let id = uuidv4()
  let last: LastTry = { is: 'none' }
  /** What its saves have sent. */
  let sentSoFar: Sent = {}
  let shutAt = 0
  /** What its screens ask for. Null: its own sheet is closed there, but may lie open on another one. */
  const whoLook = new Set<{ tell: Tell<T> | null }>()
  let covers = 0
  /** What was pressed and isn't stored. The first is on its way, or couldn't be saved. */
  let entered: T[] = []
  /** What has left it last. */
  let gone = first
  /** What came back last, and what stood there then. */
  let cameBack = { entered, now: first, at: 0 }
  let underWay: Promise<Outcome> | null = null
  let isStored = false
  let isNewer = false
  let typed: Partial<T> = {}
  let timer: ReturnType<typeof setTimeout> | undefined
  /** The stored draft as this form knows it: opened a second time while its save runs, it may hold newer words. */
  let known = ''
  const listeners = new Set<() => void>()

  function show(next: Partial<FormState<T>>) {
    state = { ...state, ...next }
    for (const listener of listeners) listener()
  }

  /** Without something typed or pressed here, only over the draft that this form knows: it may be closed by now. */
  async function store(isTold = true) {
    isStored = true
    const before = known
    const { value, entered: waiting } = standing()
    const draft = {
      ...value,
      draftId: id,
      ...(last.is === 'unanswered' && { draftTried: last.mark, ...(last.corrects && { draftCorrects: true }) }),
      ...(Object.keys(sentSoFar).length > 0 && { draftSent: sentSoFar }),
      ...(waiting.length > 0 && { draftLines: waiting }),
    }
    known = JSON.stringify(draft)
    if (!isTold && known === before) return
    const isKnown = (stored: unknown) => (stored ? JSON.stringify(stored) : '') === before
    const done = await writeDraft(key, draft, isTold ? undefined : isKnown)
    if (state.unkept === done) show({ unkept: !done })
  }

  async function read() {
    const found = await readDraft<Kept<T>>(key)
    if (found && typeof found === 'object' && !Array.isArray(found)) {
      const { draftId, draftTried: mark, draftCorrects, draftSent, draftLines = [], ...value } = found
      isStored = true
      isLine ||= draftLines.length > 0
      known = JSON.stringify(found)
      if (draftId) id = draftId
      // An update of the app may have given the form another field: the words that were sent are known again with it.
      const sent = mark && mark === markOf(value) ? markOf({ ...initial, ...value }) : mark
      if (sent) last = { is: 'unanswered', mark: sent, corrects: draftCorrects === true, isEarlier: true }
      sentSoFar = draftSent ?? (table && mark ? sentSomething(table, id) : {})
      recall(sentSoFar)
      show({ value: joined({ ...state.value, ...(value as Partial<T>) }, typed), ready: true, restored: true })
      if (entered.length === 0 && isSame(state.value, { ...state.value, ...value })) put(state.value, draftLines)
    } else show({ ready: true })
    await draft.keep()
    if (!state.saving) void settleLast()
  }

  function begin() {
    typed = {}
    cameBack.at = 0
    id = uuidv4()
    last = { is: 'none' }
    sentSoFar = {}
  }

  function put(value: T, next: T[]) {
    entered = next
    show({ value })
  }
  /** What is on the screen is on its way. */
  const isEntered = () => (isLine ? !lines().hasText(state.value) : isSame(state.value, entered[0]))
  function press() {
    const next = state.saving || entered.length === 0 ? state.value : lines().behind(entered, state.value)
    const isMore = lines().hasText(next)
    // The one before has left an empty field.
    if (state.saving && !isMore) return
    shutAt = Date.now()
    gone = next
    if (isMore || entered.length === 0) entered = [...entered, next]
    if (!isLine) return
    typed = {}
    show({ value: initial })
  }
  /** How it stands where no more of it is stored. */
  function standing() {
    if (!state.saving) return { value: state.value, entered }
    return isLine ? lines().back(entered, state.value) : { value: state.value, entered: [] }
  }
  /** The first that was entered is stored. */
  async function takeOut() {
    const [sent, ...more] = entered
    if (!sent) return draft.drop()
    if (!isLine) put(typedBehind(state.value, sent, initial), [])
    else if (state.saving) entered = more
    else {
      const next = lines().back(more, lines().behind(entered, state.value))
      put(next.value, next.entered)
    }
    if (entered.length === 0 && isAsAtFirst()) return draft.drop()
    begin()
    return store(false)
  }

  /**
   * Looks whether words that got no answer have arrived. The form is empty then: they are saved. Other words that stand in
   * it by now are the next entry, once the person may have seen the row. A correction stays, as its row may still hold the
   * first words: sent again, it is stored once. Answers whether that is known.
   */
  async function settleLast(): Promise<boolean> {
    const [row, asked, isSaving] = [id, last, state.saving]
    if (!table || asked.is !== 'unanswered') return true
    const found = await lookFor(table, by, by, latestId(table, row))
    // Others were sent meanwhile. A second look changes nothing about what was found.
    if (id !== row || last.is !== 'unanswered' || last.mark !== asked.mark) return true
    // They are being sent once more: a form that is emptied now would say that it couldn't be saved.
    if (state.saving && !isSaving) return true
    if (found.state !== 'ready') return false
    if (found.value) for (const tell of finders) tell(table, latestId(table, row))
    const words = entered[0] ?? state.value
    if (found.value && markOf(words) === last.mark && !isWaiting(table, row)) {
      if (last.corrects) return true
      const arrived = { words, id: latestId(table, row), isAwaited: !asked.isEarlier }
      await takeOut()
      changed(table)
      for (const { tell } of whoLook) tell?.(arrived)
      return true
    }
    last.isEarlier = false
    if (found.value && !isWithdrawn && maybeRead(table, row)) {
      begin()
      await store(false)
    }
    return true
  }
  const lookAgain = () => {
    const isSeen = [...whoLook].some(({ tell }) => tell || covers === 0)
    if (isSeen && !state.saving) void settleLast()
  }
  const isAsAtFirst = (value = state.value) => JSON.stringify(value) === JSON.stringify(initial)

  /** Sends what was entered, one after another. Where one can't be saved, the others wait for another press. */
  async function sendEntered<A extends Outcome>(write: (words: T, id: string) => Promise<A>): Promise<A> {
    show({ saving: true })
    try {
      for (;;) {
        const answer = await send(write, entered[0] ?? state.value)
        if (!isDone(answer) || entered.length === 0) return answer
      }
    } finally {
      const { value, entered: waiting } = standing()
      cameBack = { entered, now: state.value, at: Date.now() }
      show({ saving: false })
      put(value, waiting)
      if (waiting.length > 0) void store(false)
    }
  }

  async function send<A extends Outcome>(write: (words: T, id: string) => Promise<A>, sent: T): Promise<A> {
    let stop = () => {}
    try {
      const mark = markOf(sent)
      // Whether they were saved before must be known first, or the next words would go over them. What can't be corrected is found by
      // `addOnce`, which also keeps how it was wanted while there is no connection.
      const mustLook = !isWithdrawn && last.is === 'unanswered' && last.isEarlier && last.mark !== mark
      if (mustLook && !(await settleLast())) return failed('offline') as Outcome as A
      const [before, reads, latest] = [last, readsOf(table), latestId(table, id)]
      const corrects = before.is === 'unanswered' && (before.corrects || before.mark !== mark)
      last = { is: 'unanswered', mark, corrects, isEarlier: false }
      void store()
      recall(sentSoFar)
      stop = onSent((sent) => {
        sentSoFar = { ...sentSoFar, ...sent }
        void store(false)
      })
      const answer = await write(sent, id)
      stop()
      if (isDone(answer)) await takeOut()
      else if ('state' in answer && answer.state === 'failed' && answer.why !== 'offline') {
        last = before.is === 'unanswered' ? { ...before, isEarlier: false } : { is: 'refused' }
        void store(false)
      } else {
        // These words went under an id of their own: what is there holds no others.
        if (latestId(table, id) !== latest) last = { is: 'unanswered', mark, corrects: false, isEarlier: false }
        void store(false)
        if (reads !== readsOf(table)) setTimeout(lookAgain)
      }
      return answer
    } finally {
      stop()
    }
  }

  let reading: Promise<void> | undefined
  const draft = {
    key,
    state: () => state,
    subscribe(listener: () => void) {
      listeners.add(listener)
      return () => void listeners.delete(listener)
    },
    open() {
      reading ??= read()
      return reading
    },
    /** What it begins with by now, where somebody opens it once more. What was typed stays. */
    startFrom(next: T) {
      const isUntouched = isAsAtFirst()
      if (JSON.stringify(next) === JSON.stringify(initial)) return
      initial = next
      if (isUntouched) show({ value: next })
    },
    /** Answers what the form holds then. */
    change(told: Partial<T>): T {
      const sincePress = Date.now() - shutAt
      if (state.saving && sincePress < SHUTTING_MS) return state.value
      const part = isLine && sincePress < EMPTYING_MS ? lines().without(gone, state.value, told) : told
      if (!state.ready) typed = { ...typed, ...part }
      isNewer = true
      timer ??= setTimeout(draft.keep, AFTER_MS)
      const isUnseen = isLine && !state.saving && Date.now() - cameBack.at < SEEN_AFTER_MS
      const more = isUnseen && lines().typedOn(cameBack.entered, cameBack.now, part)
      if (more) {
        cameBack.now = { ...cameBack.now, ...more }
        const next = lines().back(cameBack.entered, cameBack.now)
        put(next.value, next.entered)
        return state.value
      }
      if (!state.saving) entered = lines().changed(entered, state.value, part)
      show({ value: { ...state.value, ...part } })
      return state.value
    },
    /** Stores at once what has changed. A form that is as it was at first leaves no draft. */
    async keep() {
      clearTimeout(timer)
      timer = undefined
      if (!isNewer || !state.ready) return
      isNewer = false
      if (!isAsAtFirst() || entered.length > 0) return store()
      isStored = false
      known = ''
      await clearDraft(key)
    },
    /**
     * The id under which this form creates its row, the same at every try until `drop`. A form that creates several
     * names each.
     */
    idFor(row = ''): string {
      if (!isStored) void store()
      return row ? uuidOf(`${id} ${row}`) : id
    },
    /**
     * Sends the words, and ends the draft once they are stored. What is typed meanwhile stays, as something new. Without an
     * answer the next save sends the same id, and `addOnce` or `callOnce` know what newer words mean. Pressed on another screen
     * meanwhile, it sends nothing twice.
     */
    async save<A extends Outcome>(write: (words: T, id: string) => Promise<A>): Promise<A> {
      while (underWay) {
        const isOnItsWay = isEntered()
        const answered = await underWay
        if (isOnItsWay) return answered as A
      }
      press()
      const answer = sendEntered(write)
      underWay = answer
      try {
        return await answer
      } finally {
        underWay = null
      }
    },
    /**
     * Pressed while a line's words are on their way: what was typed since goes next. False: nothing is on its way, and it can be
     * saved.
     */
    press(): boolean {
      isLine = true
      if (!state.saving) return false
      press()
      void draft.keep()
      return true
    },
    /** Looks as soon as this phone has read the table again, since the person then sees the row. */
    whenArrived(tell: Tell<T> | null): () => void {
      const asked = { tell }
      whoLook.add(asked)
      const stop = onRead((read) => {
        if (read === table) lookAgain()
      })
      return () => {
        whoLook.delete(asked)
        stop()
      }
    },
    /**
     * While it lies on a sheet over the list of what it adds. Once that is closed, it looks for its row, and where no network
     * said anything then, as soon as the sheet is opened again.
     */
    cover(): () => Promise<unknown> {
      const uncover = cover(table, () => id)
      covers += 1
      if (state.ready && !state.saving) void settleLast()
      return async () => {
        uncover()
        covers -= 1
        if (!state.saving) await settleLast()
      }
    },
    /**
     * After a save. With the value that was sent, other words that were typed since stay, as something new. The same ones
     * don't: a keyboard may tell them once more as its field is shut.
     */
    async drop(sent?: T) {
      begin()
      if (sent !== undefined && markOf(sent) !== markOf(state.value) && !isAsAtFirst()) return store(false)
      entered = []
      clearTimeout(timer)
      timer = undefined
      isNewer = false
      isStored = false
      show({ value: initial, restored: false, unkept: false })
      const kept = known
      known = ''
      await clearDraft(key, kept ? (stored) => JSON.stringify(stored) === kept : undefined)
    },
    /**
     * Somebody has closed the form: words that were never sent go, and those that couldn't be saved stay. Answers whether
     * they have gone.
     */
    async forget(): Promise<boolean> {
      const words = state.value
      if (last.is === 'unanswered' && !state.saving) await settleLast()
      if (last.is !== 'none' || entered.length > 0 || state.saving) return false
      // What was typed meanwhile is something new.
      if (state.value === words) void draft.drop()
      return true
    },
  }
  return draft
}
