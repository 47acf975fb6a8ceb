import { cutText } from '@/core/cut-text'
import { dropDraft, readDraft, writeDraft } from '@/core/data/drafts'
import { failureWords } from '@/core/data/failure-words'
import { addOnce, deleteOne } from '@/core/data/writes'
import { isoDay, timeZone } from '@/core/days'
import { uuidv4 } from '@/core/ids'
import { storable, textMark } from '@/core/text-mark'
import { success, warn } from '@/ui/haptics'
import { hardDayDraftKey, markOfferDone } from '../hard-day/hard-day-store'
import { isBlank } from '../writing-rules'
import { stillRunning } from './timer-rules'

/** "out" is for oneself, "unsent" a letter to somebody that stays here. */
export type Mode = 'out' | 'unsent'
export type Choice = 'seal' | 'keep'

export const UNSENT_TO_MAX = 80
const KEEP_MS = 600

const NOT_KEPT = {
  '23514': 'This is too long to keep in one piece. Your words are still here.',
  otherwise: 'Could not keep it. Your words are still here. Check your connection and try again.',
}
const NOT_CLEARED = 'Could not clear it from this phone. Try again.'
const NOT_DELETED = 'Could not delete it. Check your connection and try again.'
const NO_COPY = 'Could not keep a copy on this phone. Keep this page open.'

/** What the phone keeps of a page until it is decided about. */
type Kept = {
  body: string
  to: string
  startedAt: number | null
  savedAt: number
  /** Once the server was asked to keep it: an answer may have got lost, and the piece be there. */
  id?: string
  /** Marks of the words that were sent then. */
  sent?: string[]
}

export type PageState = {
  phase: 'opening' | 'writing' | 'choosing' | 'done'
  startedAt: number | null
  choice: Choice
  busy: Choice | 'let go' | null
  error: string | null
  /** The phone holds no copy of the newest words. */
  unkept: string | null
}

export type PageWords = ReturnType<typeof openPage>

/** The words of one page from the first until they are kept or let go, whatever becomes of the screen. */
export function openPage(uid: string, mode: Mode) {
  const key = hardDayDraftKey(uid, mode)
  const listeners = new Set<() => void>()
  let [body, to] = ['', '']
  let id: string | undefined
  let sent: string[] = []
  let isNewer = false
  let forgotten = false
  let timer: ReturnType<typeof setTimeout> | undefined
  let state: PageState = {
    phase: 'opening',
    startedAt: null,
    choice: 'seal',
    busy: null,
    error: null,
    unkept: null,
  }
  const show = (next: Partial<PageState>) => {
    state = { ...state, ...next }
    for (const listener of listeners) listener()
  }
  const fail = (error: string) => {
    warn()
    show({ busy: null, error })
  }

  /** An emptied page leaves the last words on the phone: only a decision ends them. */
  async function keepCopy(): Promise<void> {
    clearTimeout(timer)
    timer = undefined
    if (!isNewer || forgotten || isBlank(body + to)) return
    isNewer = false
    const { startedAt } = state
    const copy: Kept = { body, to, startedAt, savedAt: Date.now(), ...(id && { id, sent }) }
    const done = await writeDraft(key, copy)
    if (!done) isNewer = true
    if (!forgotten && done === (state.unkept !== null)) show({ unkept: done ? null : NO_COPY })
  }

  function edit() {
    isNewer = true
    timer ??= setTimeout(keepCopy, KEEP_MS)
    if (state.error) show({ error: null })
    if (state.startedAt === null && !isBlank(body)) show({ startedAt: Date.now() })
  }

  async function forget(): Promise<boolean> {
    forgotten = true
    clearTimeout(timer)
    timer = undefined
    return dropDraft(key)
  }

  const endOffer = () => markOfferDone(uid, isoDay(new Date()))

  /** Every trace of it, also a piece of which the server has never told. True: nothing is left. */
  async function letGo(): Promise<boolean> {
    if (state.busy) return false
    show({ busy: 'let go', error: null })
    if (id) {
      const gone = await deleteOne('writing_pieces', id)
      if (gone.state !== 'ready') {
        fail(failureWords(gone, NOT_DELETED))
        return false
      }
    }
    if (!(await forget())) {
      forgotten = false
      isNewer = true
      fail(NOT_CLEARED)
      return false
    }
    ;[body, to] = ['', '']
    await endOffer()
    return true
  }

  return {
    mode,
    subscribe(listener: () => void) {
      listeners.add(listener)
      return () => void listeners.delete(listener)
    },
    state: () => state,
    body: () => body,
    to: () => to,
    async open() {
      if (state.phase !== 'opening') return
      const copy = await readDraft<Partial<Kept>>(key)
      if (state.phase !== 'opening') return
      if (typeof copy?.body !== 'string' || isBlank(copy.body)) return show({ phase: 'writing' })
      body = copy.body
      to = cutText(typeof copy.to === 'string' ? copy.to : '', UNSENT_TO_MAX)
      id = copy.id
      sent = copy.sent ?? []
      show({ phase: 'writing', startedAt: stillRunning(copy.startedAt, Date.now()) })
    },
    typeBody(text: string) {
      body = text
      edit()
    },
    typeTo(text: string) {
      to = text
      edit()
    },
    keepCopy,
    /** True where nothing was written: then there is nothing to choose, and the page can close. */
    async finish(): Promise<boolean> {
      if (isBlank(body)) return letGo()
      void keepCopy()
      show({ phase: 'choosing', choice: 'seal', error: null })
      return false
    },
    writeOn: () => show({ phase: 'writing', error: null }),
    async keep(choice: Choice): Promise<void> {
      if (state.busy || isBlank(body)) return
      show({ busy: choice, choice, error: null })
      const words = storable(body)
      id ??= uuidv4()
      sent = [...new Set([...sent, textMark(words)])]
      isNewer = true
      await keepCopy()
      const unsent = mode === 'unsent'
      const answer = await addOnce(
        'writing_pieces',
        {
          id,
          user_id: uid,
          kind: unsent ? 'letter' : 'reflection',
          title: null,
          body: words,
          format: 'plain',
          visibility: 'private',
          local_date: isoDay(new Date()),
          timezone: timeZone(),
          hard_day: !unsent,
          unsent,
          unsent_to: unsent ? cutText(storable(to).trim(), UNSENT_TO_MAX).trim() || null : null,
          sealed: choice === 'seal',
        },
        {
          back: ['id', 'body'],
          // Written on since in Writing, it is a piece of its own.
          isOurs: (stored) => sent.includes(textMark(stored.body)),
          tells: ['body', 'unsent_to', 'sealed'],
        },
      )
      if (answer.state !== 'ready') return fail(failureWords(answer, NOT_KEPT))
      await forget()
      await endOffer()
      success()
      show({ phase: 'done', busy: null })
    },
    letGo,
  }
}
