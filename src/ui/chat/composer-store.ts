import { openDraft } from '@/core/data/form-draft'
import { heldUnder } from '@/core/data/use-held'
import { uuidv4 } from '@/core/ids'
import { onceBare } from '@/ui/motion/over-screen'

/** Words to be sent. Their id stays when the same are sent once more, so that a lost answer makes no second message. */
type TakenWords = { id: string; content: string; replyToId: string | null }

/** Words that were handed over. */
type Handed<Message> = {
  id: string
  text: string
  /** The message that they answer. */
  to?: string
  /** That message as it shows above the field, also after the app has ended. What is chosen later takes its place. */
  answers?: Message | null
}

/** What the phone keeps of it. */
type Words<Message> = {
  text: string
  /** What may have arrived, whatever the answer said: the same words, to the same message, then go under the same id. */
  last: Handed<Message> | null
  /** What was typed below it, with the space between them, while it is on its way once more: the next message. */
  next: { text: string; answers: Message | null } | null
  /** What may have arrived as well, from an earlier visit: its words stand below the last ones. */
  below: Handed<Message> | null
  /** Entered while others are on their way: each goes by itself once those are sent. */
  entered: Handed<Message>[]
  isGoing: boolean
}
const NOTHING = { text: '', last: null, next: null, below: null, entered: [], isGoing: false }

/** What follows on the first words; null where others stand there, or these go on without a space. */
const behind = (text: string, first: string): string | null =>
  text.startsWith(first) && /^(\s|$)/.test(text.slice(first.length)) ? text.slice(first.length) : null

const isBlank = (text: string) => text.trim() === ''
const lines = (...texts: string[]) => texts.filter((text) => !isBlank(text)).join('\n')
const textOf = ({ text }: { text: string }) => text

const takenOf = ({ id, text, to }: Handed<unknown>): TakenWords => ({ id, content: text, replyToId: to ?? null })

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
  /** So are those of the message that is being edited. */
  isSaving: boolean
  problem: Problem | null
}

/** Why something didn't go out, with the id of the photo, recording or file that it is about. */
type Problem = { text: string; unsent?: string }

type Own<Message> = Pick<Composing<Message>, 'isPut' | 'replyTo' | 'editing' | 'problem'> & {
  /** Null: at the end. */
  caret: number | null
  edited: string
  /** The message that stays in the field while its new words are being saved. */
  saving: Message | null
}

type Field = { readonly current: { focus: () => void } | null }
const NOWHERE: Field = { current: null }

/** Nobody has seen sooner that words are back in the field: who types there goes on with something new. */
const SEEN_AFTER_MS = 600

/** Who has sent or deleted their words, and means to type others, begins sooner than this. */
const TYPING_MS = 2000

/** Those with something on its way: whoever leaves the chat and comes back finds them again. */
const going = new Map<string, unknown>()

/** What is being written in a chat. The key, under which the phone keeps its draft, holds the person's id. */
export const openComposer = <Message extends { id: string }>(key: string): TalkComposer<Message> =>
  (going.get(key) as TalkComposer<Message> | undefined) ?? heldUnder(key) ?? makeComposer<Message>(key)

/** The words that one writes in a chat. They stand outside of its screen, which so isn't drawn anew at each key. */
function makeComposer<Message extends { id: string }>(key: string) {
  const draft = openDraft<Words<Message>>(key, NOTHING, undefined, false, joined)
  const listeners = new Set<() => void>()
  let own: Own<Message> = {
    caret: null,
    isPut: false,
    replyTo: null,
    editing: null,
    edited: '',
    saving: null,
    problem: null,
  }
  let field = NOWHERE
  let opening: Promise<void> | undefined
  /** The words that came back last into an empty field. */
  let back = { text: '', at: 0 }
  /** What was put in front of words that are being typed. */
  let front = { text: '', at: 0 }
  /** Edits that couldn't be saved while another one was being written. */
  const unsaved: Pick<Own<Message>, 'editing' | 'edited' | 'problem'>[] = []
  let nextLook: ReturnType<typeof setTimeout> | undefined
  /** When something was typed into the next message. */
  let typedAt = 0
  /** What stood there when a message was last taken into the field. */
  let under = ''
  /** Words are on their way from here, and so many edits. */
  let isOut = false
  let edits = 0
  let state = read()

  function read(): Composing<Message> {
    const { text: typed, isGoing } = draft.state().value
    const { edited, caret, saving, ...rest } = own
    const text = rest.editing ? edited : typed
    const isSaving = saving !== null && saving.id === rest.editing?.id
    return { ...rest, text, caret: Math.min(caret ?? text.length, text.length), isGoing, isSaving }
  }
  function changed() {
    state = read()
    for (const listener of listeners) listener()
    if (unsaved.length > 0) editSoon()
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
  /** Words set out. */
  function hand(last: Handed<Message>, part: Partial<Words<Message>>): TakenWords {
    draft.change({ ...part, last, isGoing: true })
    void draft.keep()
    return takenOf(last)
  }
  /** An edit that fails after the chat was left is there again, too. */
  function stayFound() {
    if (isOut || edits > 0 || unsaved.length > 0 || (own.editing && !heldUnder(key))) going.set(key, composer)
    else going.delete(key)
  }
  function setOut(now: boolean) {
    isOut = now
    stayFound()
  }
  /** Takes the field for an edit that couldn't be saved, but from nothing that was begun since: who pauses in a sentence goes on with it. */
  function editUnsaved() {
    const { text } = draft.state().value
    if (own.editing || unsaved.length === 0 || !(isBlank(text) || text === under)) return
    if (Date.now() - typedAt < TYPING_MS) editSoon()
    else composer.edit(null)
  }
  function editSoon() {
    clearTimeout(nextLook)
    nextLook = setTimeout(editUnsaved, TYPING_MS)
  }
  const isUnseen = ({ at }: { at: number }) => Date.now() - at < SEEN_AFTER_MS
  function putInFront(words: string, text: string): string {
    if (isBlank(words) || isBlank(text)) return lines(words, text)
    const added = `${words}\n`
    front = { text: added + (isUnseen(front) && text.startsWith(front.text) ? front.text : ''), at: Date.now() }
    const { caret, editing } = own
    if (caret !== null && !editing) own = { ...own, caret: caret + added.length, isPut: true }
    return added + text
  }
  /** The phone has found unsent words after something was typed: they stand before it, or alone where that has set out. */
  function joined(found: Words<Message>, typed: Partial<Words<Message>>): Words<Message> {
    const now: Words<Message> = { ...NOTHING, ...typed }
    if (!now.last) return { ...found, text: putInFront(found.text, now.text) }
    const { last, next, entered, isGoing } = found
    const went = isGoing ? `${last?.text ?? ''}${next?.text ?? ''}` : ''
    const unsent = lines(went, ...entered.map(textOf), found.text)
    return { ...now, text: now.isGoing ? putInFront(unsent, now.text) : lines(now.text, unsent), below: last }
  }
  /** Words that are back answer whom they did. */
  function answerAgain() {
    const { text, last } = draft.state().value
    if (last?.answers && text.startsWith(last.text) && !own.replyTo) set({ replyTo: last.answers })
  }
  async function begin() {
    await draft.open()
    // The app ended while these were on their way. Whether they arrived, the next try will tell.
    const { isGoing, entered } = draft.state().value
    if ((isGoing || entered.length > 0) && !isOut) composer.settle(false)
    else if (!isGoing) answerAgain()
  }
  /** Mostly somebody answers or edits from a menu, which first has to leave. */
  const focusSoon = () => onceBare(() => field.current?.focus())
  draft.subscribe(changed)

  const composer = {
    /** For `useKeeping`. A second screen finds what stands there by then. */
    open(): Promise<void> {
      opening ??= begin()
      stayFound()
      return opening
    },
    keep(): Promise<void> {
      const { text, last, isGoing } = draft.state().value
      // Whoever has deleted what came back leaves nothing unsaved behind.
      if (last && !isGoing && isBlank(text)) draft.change({ text: '', last: null, below: null })
      return draft.keep()
    },
    state: () => state,
    subscribe(listener: () => void) {
      listeners.add(listener)
      return () => void listeners.delete(listener)
    },
    /** The field in view that shows it. Answers how to tell that it has gone out of view. */
    showIn(inView: Field): () => void {
      field = inView
      return () => {
        if (field === inView) field = NOWHERE
      }
    },
    /** Whether the person sees it, on whichever of its screens. */
    isInView: () => field !== NOWHERE,
    /** What stands above the field. */
    say(problem: Problem | null): void {
      set({ problem })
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
    type(typed: string): void {
      if (!own.editing) typedAt = Date.now()
      const isBefore = isUnseen(front) && !own.editing && state.text.startsWith(front.text)
      // A phone's field may not have heard yet of what stands in front.
      const text = isBefore && !typed.startsWith(front.text) ? front.text + typed : typed
      // They have arrived since, or were deleted.
      if (!state.text.startsWith(back.text)) back = { text: '', at: 0 }
      const isBack = isUnseen(back) && !own.editing
      // Nor of what is back in it. Whoever changes that leaves some of it.
      const isOther = text !== '' && text[0] !== back.text[0] && !text.includes(back.text)
      const grown = text.length - state.text.length
      const more = isBack && text.startsWith(back.text) ? text.slice(back.text.length) : ''
      if (isBack && isOther && state.text === back.text) put(putInFront(back.text, text), null)
      // A comma goes on with the same words.
      else if (/^[\p{L}\p{N}@]/u.test(more)) put(`${back.text}\n${more}`, null)
      else put(text, grown >= 0 ? state.caret + grown : Math.min(state.caret, text.length), false)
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
    /** While a message is being edited, it is for what is written after that. */
    reply(message: Message | null): void {
      const { last } = draft.state().value
      if (last?.answers) draft.change({ last: { ...last, answers: null } })
      set({ replyTo: message })
      if (message) focusSoon()
    },
    /** The message that is answered was changed since. */
    reads(message: Message): void {
      if (own.replyTo?.id === message.id) set({ replyTo: message })
    },
    /** Takes a message's words into the field; null leaves them, and what was being written is there again. */
    edit(message: Message | null, words = ''): void {
      // One that couldn't be saved may wait for this very message.
      const at = message ? unsaved.findIndex(({ editing }) => editing?.id === message.id) : 0
      const [back] = at < 0 ? [] : unsaved.splice(at, 1)
      if (message) under = draft.state().value.text
      set({ editing: message, edited: words, caret: null, isPut: false, ...(message && { replyTo: null }), ...back })
      if (own.editing) focusSoon()
    },
    /**
     * Saves an edit: whoever leaves the chat meanwhile and comes back finds what became of it. `saving` is the message, where it
     * stays in the field until then.
     */
    async saveEdit(save: () => Promise<void>, saving: Message | null = null): Promise<void> {
      edits += 1
      stayFound()
      set({ saving })
      await save().finally(() => {
        edits -= 1
        stayFound()
        if (edits === 0) set({ saving: null })
      })
    },
    /** An edit couldn't be saved: its words are back, with what is said of that, once no other message is being edited. */
    editAgain(message: Message, words: string): void {
      const { editing, problem } = own
      if (editing?.id === message.id) set({ editing: message })
      else unsaved.push({ editing: message, edited: words, problem })
      if (!editing) editUnsaved()
    },
    /** To whom a photo, a voice or a sticker answers. */
    takeReply(): string | null {
      const { replyTo } = own
      if (replyTo) set({ replyTo: null })
      return replyTo?.id ?? null
    },
    /**
     * Takes the words out to be sent; null while there are none, or others are on their way. `more` says what was typed
     * behind some whose answer was lost: the "next" message, before which the first go once more as they were; one "whole"
     * with them, as a line for a tool; or the "same" message, where the server writes the newest words over the first. `left`
     * is the end of the words, where that stays in the field.
     */
    take(more: 'next' | 'whole' | 'same' = 'next', left = ''): TakenWords | null {
      const { text: all, last, isGoing } = draft.state().value
      const text = all.slice(0, all.length - left.length)
      const content = text.trim()
      if (content === '' || isGoing) return null
      typedAt = 0
      const answers = own.replyTo
      const isAsWas = last?.to === answers?.id
      const rest = last && more === 'next' && behind(text, last.text)
      own = { ...own, replyTo: null, caret: null, isPut: false }
      setOut(true)
      if (last && rest && rest.trim() !== '') {
        // Whoever was chosen since then is answered by what was typed since.
        const next = { text: rest, answers: isAsWas ? null : answers }
        return hand({ ...last, answers: isAsWas ? answers : null }, { text: left.trimStart(), next })
      }
      const isSame = last && (more === 'same' || (last.text === content && isAsWas))
      const words = { id: isSame ? last.id : uuidv4(), text: content, to: answers?.id, answers }
      return hand(words, { text: left.trimStart(), below: null })
    },
    /**
     * What became of them. Answers what is to be sent next. Words that weren't sent are back in the field, before those that
     * were typed meanwhile.
     */
    settle(isSent: boolean): TakenWords | null {
      const { text, last, next, below, entered } = draft.state().value
      if (isSent && next) {
        const { answers } = next
        const words = next.text.trim()
        const rest = below && behind(words, below.text)
        if (below && rest !== null)
          return hand(below, { next: isBlank(rest) ? null : { text: rest, answers }, below: null })
        return hand({ id: uuidv4(), text: words, to: answers?.id, answers }, { next: null })
      }
      setOut(false)
      if (isSent) {
        draft.change({ last: below, below: null, isGoing: false })
        answerAgain()
      } else {
        const words = lines(`${last?.text ?? ''}${next?.text ?? ''}`, ...entered.map(textOf))
        const answers = [last, next, ...entered].find((one) => one?.answers)?.answers ?? null
        const isMore = !isBlank(text)
        if (!isMore) back = { text: words, at: Date.now() }
        own = { ...own, replyTo: (isMore && own.replyTo) || answers, caret: null, isPut: false }
        draft.change({
          text: putInFront(words, text),
          last: last && { ...last, answers: own.replyTo },
          next: null,
          entered: [],
          isGoing: false,
        })
      }
      void draft.keep()
      return null
    },
    /** Enter while words are on their way: what stands there goes next, and leaves the field for what follows. */
    enter(): TakenWords | null {
      const { text, entered, isGoing } = draft.state().value
      if (!isGoing || isBlank(text)) return null
      const answers = own.replyTo
      const words = { id: uuidv4(), text: text.trim(), to: answers?.id, answers }
      own = { ...own, replyTo: null, caret: null, isPut: false }
      draft.change({ text: '', entered: [...entered, words] })
      void draft.keep()
      return takenOf(words)
    },
    /** What is on its way. */
    going(): Handed<Message> | null {
      const { last, isGoing } = draft.state().value
      return isGoing ? last : null
    },
    /** What was entered meanwhile. */
    entered: (): readonly Handed<Message>[] => draft.state().value.entered,
    /** Takes the first of it, once the words before it are sent. */
    takeEntered(): TakenWords | null {
      const { text, last, isGoing, entered } = draft.state().value
      const [first, ...more] = entered
      if (!first || isGoing) return null
      if (last) {
        // Words of an earlier visit wait for another press: these stand below them.
        draft.change({ text: lines(text, ...entered.map(textOf)), entered: [] })
        return null
      }
      setOut(true)
      return hand(first, { entered: more })
    },
    /** Until all words that wait by now for those before them have set out, or are back in the field. */
    async noneWait(): Promise<void> {
      const latest = draft.state().value.entered.at(-1)
      const isWaiting = () => {
        const { next, entered } = draft.state().value
        return latest ? entered.some(({ id }) => id === latest.id) : next !== null
      }
      if (!isWaiting()) return
      await new Promise<void>((done) => {
        const stop = composer.subscribe(() => {
          if (isWaiting()) return
          stop()
          done()
        })
      })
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
      if (own.replyTo && own.replyTo.id === last.to) own = { ...own, replyTo: null }
      draft.change({ text: behind(text, last.text)?.trimStart() ?? text, last: null })
    },
  }
  return composer
}

export type TalkComposer<Message extends { id: string }> = ReturnType<typeof makeComposer<Message>>
