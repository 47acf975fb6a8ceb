import { openDraft } from '@/core/data/form-draft'
import { uuidv4 } from '@/core/ids'

/** Words to be sent. Their id stays when the same are sent once more, so that a lost answer makes no second message. */
type TakenWords = { id: string; content: string; replyToId: string | null }

/** What the phone keeps of it. */
type Words<Message> = {
  text: string
  /**
   * What was handed over and may have arrived, whatever the answer said: the same words then go under the same id. With the
   * message that they answer, also where the app ends before they are sent.
   */
  last: { id: string; text: string; answers?: Message | null } | null
  isGoing: boolean
}
const NOTHING = { text: '', last: null, isGoing: false }

export type Composing<Message> = {
  /** What stands in the field: the new words, or those of the message that is being edited. */
  text: string
  caret: number
  /** The field must be told where the caret is, since something was put in. */
  isPut: boolean
  replyTo: Message | null
  editing: Message | null
  /** Words are on their way. */
  isGoing: boolean
}

type Own<Message> = Pick<Composing<Message>, 'isPut' | 'replyTo' | 'editing'> & {
  /** Null: at the end. */
  caret: number | null
  edited: string
}

/** The menu from which somebody answers or edits has left by then. */
const FOCUS_AFTER_MS = 250

/** Those whose words are on their way: whoever leaves the chat and comes back finds them again. */
const going = new Map<string, unknown>()

/** What is being written in a chat. The key, under which the phone keeps its draft, holds the person's id. */
export const openComposer = <Message extends { id: string }>(key: string): TalkComposer<Message> =>
  (going.get(key) as TalkComposer<Message> | undefined) ?? makeComposer<Message>(key)

/** The words that one writes in a chat. They stand outside of its screen, which so isn't drawn anew at each key. */
function makeComposer<Message extends { id: string }>(key: string) {
  const draft = openDraft<Words<Message>>(key, NOTHING)
  const listeners = new Set<() => void>()
  let own: Own<Message> = { caret: null, isPut: false, replyTo: null, editing: null, edited: '' }
  let field: { focus: () => void } | null = null
  let state = read()

  function read(): Composing<Message> {
    const { text: typed, isGoing } = draft.state().value
    const { edited, caret, ...rest } = own
    const text = rest.editing ? edited : typed
    return { ...rest, text, caret: Math.min(caret ?? text.length, text.length), isGoing }
  }
  function changed() {
    state = read()
    for (const listener of listeners) listener()
  }
  function set(part: Partial<Own<Message>>) {
    own = { ...own, ...part }
    changed()
  }
  function put(text: string, caret: number | null, isPut = true) {
    own = { ...own, caret, isPut, ...(own.editing && { edited: text }) }
    if (own.editing) changed()
    else draft.change({ text })
  }
  const focusSoon = () => void setTimeout(() => field?.focus(), FOCUS_AFTER_MS)
  draft.subscribe(changed)

  const composer = {
    /** For `useKeeping`. */
    async open(): Promise<void> {
      await draft.open()
      // The app ended while these were on their way. Whether they arrived, the next try will tell.
      const { text, last, isGoing } = draft.state().value
      if (isGoing && !going.has(key)) composer.settle(false)
      else if (!isGoing && last?.answers && text.startsWith(last.text)) set({ replyTo: last.answers })
    },
    keep(): Promise<void> {
      const { text, last, isGoing } = draft.state().value
      // Whoever has deleted what came back leaves nothing unsaved behind.
      if (last && !isGoing && text.trim() === '') draft.change({ text: '', last: null })
      return draft.keep()
    },
    state: () => state,
    subscribe(listener: () => void) {
      listeners.add(listener)
      return () => void listeners.delete(listener)
    },
    /** The field that shows it. */
    setField(shown: { focus: () => void } | null): void {
      field = shown
    },
    text: () => state.text,
    /** Replaces the words, as a tool does. The caret goes to their end, or where it is told to. */
    write: (text: string, caret: number | null = null) => put(text, caret),
    /** The new words alone, for tools: those of a message that is being edited are none of theirs. */
    unsent: {
      text: () => draft.state().value.text,
      write: (text: string) => (own.editing ? draft.change({ text }) : put(text, null)),
    },
    /** What was typed. The caret moves with it until the field tells where it is. */
    type(text: string): void {
      const grown = text.length - state.text.length
      put(text, grown >= 0 ? state.caret + grown : Math.min(state.caret, text.length), false)
    },
    caretAt(caret: number): void {
      if (caret !== state.caret || state.isPut) set({ caret, isPut: false })
    },
    insert(piece: string): void {
      const { text, caret } = state
      put(text.slice(0, caret) + piece + text.slice(caret), caret + piece.length)
    },
    /** Puts a word behind all others, and the caret behind it. */
    append(word: string): void {
      put(`${state.text}${/\S$/.test(state.text) ? ' ' : ''}${word} `, null)
      focusSoon()
    },
    /** An edit that was begun ends. */
    reply(message: Message | null): void {
      const { last } = draft.state().value
      if (last?.answers) draft.change({ last: { ...last, answers: null } })
      set({ replyTo: message, ...(message && { editing: null, edited: '', caret: null, isPut: false }) })
      if (message) focusSoon()
    },
    /** Takes a message's words into the field; null leaves them, and what was being written is there again. */
    edit(message: Message | null, words = ''): void {
      set({ editing: message, edited: words, caret: null, isPut: false, ...(message && { replyTo: null }) })
      if (message) focusSoon()
    },
    /** To whom a photo, a voice or a sticker answers. */
    takeReply(): string | null {
      const { replyTo } = own
      if (replyTo) set({ replyTo: null })
      return replyTo?.id ?? null
    },
    /**
     * Takes the words out to be sent; null while there are none, or others are on their way. `again` says what other words
     * are that follow on some whose answer was lost: another message, or the "same" one with its newest words, where the
     * server writes those over the first.
     */
    take(again: 'same' | 'another' = 'another'): TakenWords | null {
      const { text, last, isGoing } = draft.state().value
      const content = text.trim()
      if (content === '' || isGoing) return null
      const isKnown = last && (again === 'same' || last.text === content)
      const id = isKnown ? last.id : uuidv4()
      const answers = own.replyTo
      own = { ...own, replyTo: null, caret: null, isPut: false }
      going.set(key, composer)
      draft.change({ text: '', last: { id, text: content, answers }, isGoing: true })
      void draft.keep()
      return { id, content, replyToId: answers?.id ?? null }
    },
    /** What became of them. Words that weren't sent are back in the field, before those that were typed meanwhile. */
    settle(isSent: boolean): void {
      const { text, last } = draft.state().value
      const back = last?.text ?? ''
      going.delete(key)
      if (!isSent) own = { ...own, replyTo: own.replyTo ?? last?.answers ?? null, caret: null, isPut: false }
      if (isSent) draft.change({ last: null, isGoing: false })
      else draft.change({ text: text.trim() ? `${back}\n${text}` : back, isGoing: false })
      void draft.keep()
    },
    /** What may have arrived, though its words are back in the field; null where none wait. */
    last(): { id: string; text: string } | null {
      const { last, isGoing } = draft.state().value
      return isGoing ? null : last
    },
    /** Others have this message, though its answer was lost: its words needn't be sent again. */
    arrived(id: string): void {
      const { text, last } = draft.state().value
      if (last?.id !== id) return
      // What is written next answers nobody.
      if (own.replyTo && own.replyTo.id === last.answers?.id) own = { ...own, replyTo: null }
      draft.change({ text: text.startsWith(last.text) ? text.slice(last.text.length).trimStart() : text, last: null })
    },
  }
  return composer
}

export type TalkComposer<Message extends { id: string }> = ReturnType<typeof makeComposer<Message>>
