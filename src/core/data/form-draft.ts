import { uuidOf, uuidv4 } from '../ids'
import { clearDraft, readDraft, writeDraft } from './drafts'

/** No change is on the screen alone for longer. */
const AFTER_MS = 400

export type FormState<T> = {
  value: T
  /** The phone has looked for a draft. What is typed before that lies over it. */
  ready: boolean
  /** Something typed earlier was found. */
  restored: boolean
  /** The phone couldn't store the draft: what is on the screen is nowhere else. */
  unkept: boolean
}

/** A form's words while they aren't saved; `useDraft` gives them to a screen. */
export function openDraft<T extends object>(key: string, initial: T) {
  let state: FormState<T> = { value: initial, ready: false, restored: false, unkept: false }
  let id = uuidv4()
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

  async function store() {
    isStored = true
    const draft = { ...state.value, draftId: id }
    known = JSON.stringify(draft)
    const done = await writeDraft(key, draft)
    if (state.unkept === done) show({ unkept: !done })
  }

  async function read() {
    const found = await readDraft<T & { draftId?: string }>(key)
    if (found && typeof found === 'object' && !Array.isArray(found)) {
      const { draftId, ...value } = found
      isStored = true
      known = JSON.stringify(found)
      if (draftId) id = draftId
      show({ value: { ...state.value, ...(value as Partial<T>), ...typed }, ready: true, restored: true })
    } else show({ ready: true })
    await draft.keep()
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
    /** Answers what the form holds then. */
    change(part: Partial<T>): T {
      if (!state.ready) typed = { ...typed, ...part }
      isNewer = true
      timer ??= setTimeout(draft.keep, AFTER_MS)
      show({ value: { ...state.value, ...part } })
      return state.value
    },
    /** Stores at once what has changed. A form that is as it was at first leaves no draft. */
    async keep() {
      clearTimeout(timer)
      timer = undefined
      if (!isNewer || !state.ready) return
      isNewer = false
      if (JSON.stringify(state.value) !== JSON.stringify(initial)) return store()
      isStored = false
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
    /** After a save. With the value that was sent, words that were typed since stay, as something new. */
    async drop(sent?: T) {
      id = uuidv4()
      typed = {}
      if (sent !== undefined && sent !== state.value) return store()
      clearTimeout(timer)
      timer = undefined
      isNewer = false
      isStored = false
      show({ value: initial, restored: false, unkept: false })
      await clearDraft(key, known ? (stored) => JSON.stringify(stored) === known : undefined)
    },
  }
  return draft
}
