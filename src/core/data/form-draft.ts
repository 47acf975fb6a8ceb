import { hasMouse } from '@/platform/pointer'
import { uuidOf, uuidv4 } from '../ids'
import { textMark } from '../text-mark'
import { type Answer, failed } from './answer'
import { changed, onRead, readsOf, type TableName } from './changed'
import { clearDraft, readDraft, writeDraft } from './drafts'
import { isSame } from './same'
import { cover, latestId, lookFor, maybeRead, onSent, recall, type Sent, sentSomething } from './unanswered'

/** No change is on the screen alone for longer. */
const AFTER_MS = 400
/**
 * So long it takes to shut a form's fields on a slow phone. What a finger still tells then would be an entry of its own. Who has a
 * keyboard presses the next key while Enter is still down.
 */
const SHUTTING_MS = hasMouse ? 0 : 80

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
  /** The words that were sent last, where something was typed behind them. */
  draftAhead?: T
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

const textsOf = <T extends object>(value: T) =>
  (Object.entries(value) as [keyof T, unknown][]).filter((entry): entry is [keyof T, string] => {
    return typeof entry[1] === 'string' && entry[1] !== ''
  })

/** The texts that were sent and still begin what stands in their fields. */
const stillAhead = <T extends object>(value: T, ahead: [keyof T, string][]) =>
  ahead.filter(([field, words]) => String(value[field]).startsWith(words))

/**
 * A line keeps its words until they are stored: who types on meanwhile writes the next entry behind them. What was sent beside
 * them isn't part of that.
 */
function typedBehind<T extends object>(value: T, sent: T, ahead: [keyof T, string][], first: T): T {
  const others = (Object.keys(value) as (keyof T)[]).filter((field) => isSame(value[field], sent[field]))
  const rest = ahead.map(([field, words]) => [
    field,
    String(value[field]).slice(words.length).trimStart() || first[field],
  ])
  return { ...value, ...Object.fromEntries(others.map((field) => [field, first[field]])), ...Object.fromEntries(rest) }
}

/** Nothing but words were added at its end. */
const goesOn = <T extends object>(before: T, now: T): boolean =>
  (Object.keys(now) as (keyof T)[]).every((field) => {
    const [was, is] = [before[field], now[field]]
    return typeof was === 'string' && typeof is === 'string' ? is.startsWith(was) : isSame(was, is)
  })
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
) {
  let initial = first
  let state: FormState<T> = { value: initial, ready: false, restored: false, unkept: false, saving: false }
  const [table, by = 'id'] = (makes?.split('.') ?? []) as [TableName, string?]
  let id = uuidv4()
  let last: LastTry = { is: 'none' }
  /** What its saves have sent. */
  let sentSoFar: Sent = {}
  let shutAt = 0
  /** What its screens ask for. Null: its own sheet is closed there, but may lie open on another one. */
  const whoLook = new Set<{ tell: (() => void) | null }>()
  let covers = 0
  /** Of what is being saved. Whoever has deleted it meanwhile may begin the next entry with the same letters. */
  let ahead: [keyof T, string][] = []
  /** How the line stood at each press while words were on their way: the entries that go next. */
  let pressed: T[] = []
  /** What is being saved, or couldn't be while something was typed behind it. With the line as it stood then. */
  let unsaved: { words: T; line: T } | null = null
  let underWay: { words: T; answer: Promise<Outcome> } | null = null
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
    const draft = {
      ...state.value,
      draftId: id,
      ...(last.is === 'unanswered' && { draftTried: last.mark, ...(last.corrects && { draftCorrects: true }) }),
      ...(Object.keys(sentSoFar).length > 0 && { draftSent: sentSoFar }),
      ...(unsaved && isBehind(unsaved.words) && { draftAhead: unsaved.words }),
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
      const { draftId, draftTried: mark, draftCorrects, draftSent, draftAhead, ...value } = found
      isStored = true
      known = JSON.stringify(found)
      if (draftId) id = draftId
      if (mark) last = { is: 'unanswered', mark, corrects: draftCorrects === true, isEarlier: true }
      sentSoFar = draftSent ?? (table && mark ? sentSomething(table, id) : {})
      recall(sentSoFar)
      show({ value: joined({ ...state.value, ...(value as Partial<T>) }, typed), ready: true, restored: true })
      if (draftAhead && goesOn(draftAhead, state.value)) {
        unsaved = { words: draftAhead, line: state.value }
        ahead = textsOf(draftAhead)
      }
    } else show({ ready: true })
    await draft.keep()
    if (!state.saving) void settleLast()
  }

  function begin() {
    id = uuidv4()
    last = { is: 'none' }
    sentSoFar = {}
    unsaved = null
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
    if (found.value && markOf(state.value) === last.mark) {
      if (last.corrects) return true
      await draft.drop()
      changed(table)
      for (const { tell } of whoLook) tell?.()
      return true
    }
    last.isEarlier = false
    if (found.value && unsaved && markOf(unsaved.words) === last.mark && isBehind(unsaved.words) && !last.corrects) {
      const { words } = unsaved
      begin()
      show({ value: typedBehind(state.value, words, ahead, initial) })
      await store(false)
      for (const { tell } of whoLook) tell?.()
      return true
    }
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
  /** Whether something was typed behind these words. */
  const isBehind = (words: T) => ahead.length > 0 && markOf(state.value) !== markOf(words)
  const isAsAtFirst = (value = state.value) => JSON.stringify(value) === JSON.stringify(initial)

  async function sendEach<A extends Outcome>(write: (words: T, id: string) => Promise<A>): Promise<A> {
    let words = unsaved?.words ?? state.value
    pressed = unsaved ? [...pressed, state.value] : []
    unsaved = null
    for (;;) {
      const answer = await send(write, words)
      const next = isDone(answer) && pressed.shift()
      if (!next) {
        unsaved = !isDone(answer) && isBehind(words) ? { words, line: state.value } : null
        if (!unsaved) pressed = []
        return answer
      }
      words = next
    }
  }

  async function send<A extends Outcome>(write: (words: T, id: string) => Promise<A>, sent: T): Promise<A> {
    let stop = () => {}
    shutAt = Date.now()
    ahead = textsOf(sent)
    unsaved = { words: sent, line: state.value }
    show({ saving: true })
    try {
      const mark = markOf(sent)
      // Whether they were saved before must be known first, or the next words would go over them.
      const mustLook = last.is === 'unanswered' && last.isEarlier && last.mark !== mark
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
      if (isDone(answer)) {
        const rest = (line: T) => typedBehind(line, sent, ahead, initial)
        pressed = pressed.map(rest).filter((line) => !isAsAtFirst(line))
        await draft.drop(sent, rest(state.value))
      } else if ('state' in answer && answer.state === 'failed' && answer.why !== 'offline') {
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
      show({ saving: false })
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
    change(part: Partial<T>): T {
      if (state.saving && Date.now() - shutAt < SHUTTING_MS) return state.value
      if (!state.ready) typed = { ...typed, ...part }
      isNewer = true
      timer ??= setTimeout(draft.keep, AFTER_MS)
      show({ value: { ...state.value, ...part } })
      ahead = stillAhead(state.value, ahead)
      pressed = pressed.filter((line) => goesOn(line, state.value))
      if (!state.saving && unsaved && !goesOn(unsaved.line, state.value)) unsaved = null
      return state.value
    },
    /** Stores at once what has changed. A form that is as it was at first leaves no draft. */
    async keep() {
      clearTimeout(timer)
      timer = undefined
      if (!isNewer || !state.ready) return
      isNewer = false
      if (!isAsAtFirst()) return store()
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
      const mark = markOf(state.value)
      while (underWay) {
        const { words, answer } = underWay
        const answered = await answer
        if (markOf(words) === mark) return answered as A
      }
      const now = { words: state.value, answer: sendEach(write) }
      underWay = now
      try {
        return await now.answer
      } finally {
        if (underWay === now) underWay = null
      }
    },
    /**
     * Pressed while a line's words are on their way: what was typed behind them goes next, as it stands now. What is changed of
     * it until then waits for another press. False: nothing is on its way.
     */
    press(): boolean {
      if (state.saving && !pressed.some((line) => isSame(line, state.value))) pressed.push(state.value)
      return state.saving
    },
    /** Looks as soon as this phone has read the table again, since the person then sees the row. */
    whenArrived(tell: (() => void) | null): () => void {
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
     * don't: a keyboard may tell them once more as its field is shut. `rest` is what stays of those.
     */
    async drop(sent?: T, rest = state.value) {
      begin()
      typed = {}
      if (sent !== undefined && markOf(sent) !== markOf(state.value)) {
        show({ value: rest })
        if (!isAsAtFirst()) return store(false)
      }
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
      if (last.is !== 'none' || state.saving) return false
      // What was typed meanwhile is something new.
      if (state.value === words) void draft.drop()
      return true
    },
  }
  return draft
}
