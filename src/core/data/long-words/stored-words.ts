import { openWords, type WordsEditor, type WordsOptions } from './words-editor'

/** A version as the server has it. Its mark tells it from any other: `updated_at` also moves where no word has changed. */
export type Stored = { mark: string; updatedAt: string | null }

/**
 * The server and this phone may hold different words. Open: the person has to choose, and nothing is written until then.
 * Phone: this phone's were chosen, and the next save stores them.
 */
export type Versions = 'one' | 'open' | 'phone'

/** What came of the stored version and the phone's draft, once they met. */
export type Met<W, S, V> = {
  words: W
  /** Marks of the stored versions that these grew from. */
  from?: readonly string[] | undefined
  /** The stored version says something else, which the person hasn't seen. */
  isOpen?: boolean
  /** What the words grew from, where that is still known then. */
  base?: V | null
  /** The draft says nothing that isn't stored. */
  isDone?: boolean
  state?: Partial<S>
}

type Options<W, S, D, V extends Stored, F extends { stored: V | null }> = Omit<
  WordsOptions<W, S, D>,
  'draftOf' | 'texts'
> & {
  texts: (words: W) => readonly string[]
  /** What the phone keeps, with the version that the words grew from, and the marks of all of these. */
  draftOf: (words: W, base: V | null, from: string[]) => D | null | undefined
  /** Reads the stored version, with whatever else the screen needs. */
  read: () => Promise<F>
  readDraft: () => Promise<D | null>
  meet: (found: F, draft: D | null, onScreen: W) => Met<W, S, V>
  markOf: (words: W) => string
  /** The stored version as the screen shows it. */
  wordsOf: (stored: V | null) => W
  /** As long as the person has to choose, the screen shows the stored version instead of theirs. */
  showsOther?: boolean
}

/** What a save sends. All of it is taken at one moment: other words may come onto the screen before it is over. */
export type Sent<W, V> = {
  words: W
  mark: string
  /** The version that they go over. */
  over: V | null
  /** Marks of all versions that they may replace, and no others. */
  from: readonly string[]
  /** When the draft was written that says the same. */
  at: string
  /** Whether the phone has that draft. */
  isKept: boolean
  /** How often somebody had changed something by then. */
  edits: number
}

export type StoredEditor<W, S, D, V> = WordsEditor<W, S, D> & {
  /** What is on the screen. */
  shown: () => W
  load: () => Promise<void>
  /** A load that is on its way shows nothing any more. */
  dropLoad: () => void
  stored: () => V | null
  /** After a write: the words grew from this version. */
  settle: (now: V) => void
  /** The server has told more of the stored version, or that there is none. Its words are the same. */
  learn: (now: V | null) => void
  isKnown: (mark: string) => boolean
  /** The marks of all versions that were seen or sent here. */
  marks: () => readonly string[]
  /**
   * Saves the words of this moment. `write` answers "newer" where it met words that nobody has seen here: these are loaded
   * then, and the save goes on if there is nothing to choose and `mayGoOn` allows it. Null: it came to nothing.
   */
  save: <E>(write: (sent: Sent<W, V>) => Promise<E | 'newer'>, mayGoOn: () => boolean) => Promise<E | 'newer' | null>
  /** This phone's words go over the others with the next save. */
  takeMine: () => void
  /** The others stay, and this phone's are gone. */
  takeOther: () => Promise<void>
  /** After a save the choice is made. */
  chosen: () => void
}

/** So often may another phone be faster than one save. */
const TRIES = 3

/** Long words with a place on the server: what is written elsewhere meanwhile is neither lost nor written over unseen. */
export function openStored<
  W extends object,
  S extends { textRun: number; versions: Versions },
  D extends { at?: string },
  V extends Stored,
  F extends { stored: V | null },
>(options: Options<W, S, D, V, F>): StoredEditor<W, S, D, V> {
  const { read, readDraft, meet, markOf, wordsOf, draftOf, drawn, texts, showsOther = false } = options
  let stored: V | null = null
  /** Stored once, and known to the person: what they have changed since is theirs. */
  let base: V | null = null
  /**
   * Marks of the stored versions that the person's words grew from. One that they may still choose isn't among them, until
   * a save has replaced it.
   */
  let seen = new Set<string>()
  let loads = 0
  /** A save got no answer: its words may stand there by now, in the place of `stored`. */
  let isUnsure = false

  const shownOf = (words: W) => (showsOther && editor.state().versions === 'open' ? wordsOf(stored) : words)
  const editor: WordsEditor<W, S, D> = openWords<W, S, D>({
    ...options,
    drawn: (words, kept) => drawn(shownOf(words), kept),
    texts: (words) => texts(shownOf(words)),
    draftOf: (words) => draftOf(words, base, [...seen]),
  })
  const as = (versions: Versions) => ({ versions }) as Partial<S>
  const known = () => [...seen, ...(stored ? [stored.mark] : [])]

  async function load(): Promise<void> {
    loads += 1
    const turn = loads
    const before = editor.edits()
    const wasNewer = editor.isNewer()
    const [found, onPhone] = await Promise.all([read(), readDraft()])
    if (turn !== loads) return
    // What was typed meanwhile is newer than the draft that was read. So is what the phone has kept only since then.
    const isOlder = wasNewer || editor.edits() > before || editor.isNewer()
    const draft = isOlder ? editor.draft() : onPhone
    const { words, from = [], isOpen = false, isDone = false, state, ...met } = meet(found, draft, editor.words())
    stored = found.stored
    isUnsure = false
    base = isOpen ? (met.base ?? null) : stored
    seen = new Set(from)
    if (stored && !isOpen) seen.add(stored.mark)
    editor.put(words, { ...state, ...as(isOpen ? 'open' : 'one') })
    if (isDone && draft) await editor.forget()
    // The screen may show the other version now, and these words are nowhere else.
    if (isOpen) await editor.keep()
  }

  return {
    ...editor,
    shown: () => shownOf(editor.words()),
    load,
    dropLoad() {
      loads += 1
    },
    stored: () => stored,
    settle(now) {
      // What was asked for before this write knows less.
      loads += 1
      isUnsure = false
      stored = now
      base = now
      seen.add(now.mark)
    },
    learn(now) {
      if (base === stored) base = now
      stored = now
    },
    isKnown: (mark) => known().includes(mark),
    marks: known,

    async save(write, mayGoOn) {
      for (let tries = TRIES; ; tries -= 1) {
        const words = editor.words()
        const edits = editor.edits()
        const mark = markOf(words)
        const over = stored
        seen.add(mark)
        const from = known()
        const at = new Date().toISOString()
        // On the phone first, and with the mark: should the answer get lost, the stored version is still known as this one.
        const isKept = await editor.keep({ at } as Partial<D>)
        isUnsure = true
        const end = await write({ words, mark, over, from, at, isKept, edits })
        if (end !== 'newer') return end
        await load()
        const isNewer = stored?.updatedAt !== over?.updatedAt
        // Without words of one's own there is nothing to choose: what was added here stands on the newer version now.
        if (isNewer && tries > 1 && mayGoOn()) continue
        return isNewer || editor.state().versions === 'open' ? 'newer' : null
      }
    },

    takeMine() {
      editor.put(editor.words(), as('phone'))
      editor.change()
    },
    async takeOther() {
      base = isUnsure ? null : stored
      seen = new Set([...(isUnsure ? seen : []), ...(stored ? [stored.mark] : [])])
      editor.put(wordsOf(stored), as('one'))
      if (!isUnsure) return editor.forget()
      // Perhaps they are nowhere else any more: the next save brings them back.
      editor.change()
      await editor.keep()
    },
    chosen: () => editor.show(as('one')),
  }
}
