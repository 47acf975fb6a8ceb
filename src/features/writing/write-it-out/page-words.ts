import { cutText } from '@/core/cut-text'
import { type Answer, ask, mapAnswer } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { UNSEEN } from '@/core/data/changed'
import { dropDraft, readDraft, writeDraft } from '@/core/data/drafts'
import { failureWords } from '@/core/data/failure-words'
import { inTime } from '@/core/data/in-time'
import { openWords } from '@/core/data/long-words/words-editor'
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
/** So long the page waits for what has become of words that were sent without an answer. */
const LOOK_MS = 1500

const NOT_KEPT = {
  '23514': 'This is too long to keep in one piece. Your words are still here.',
  otherwise: 'Could not keep it. Your words are still here. Check your connection and try again.',
}
const NOT_CLEARED = 'Could not clear it from this phone. Try again.'
const NOT_DELETED = 'Could not delete it. Check your connection and try again.'
const NO_COPY = 'Could not keep a copy on this phone. Keep this page open.'

type Words = { body: string; to: string; startedAt: number | null }

/** What the phone keeps of a page until it is decided about. */
type Kept = Words & {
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

const OPENING: PageState = {
  phase: 'opening',
  startedAt: null,
  choice: 'seal',
  busy: null,
  error: null,
  unkept: null,
}

/** What a piece says by now; null where there is none. */
const storedBody = async (id: string): Promise<Answer<string | null>> => {
  const piece = backend.from('writing_pieces').select('body').eq('id', id).setHeader(UNSEEN, '1').maybeSingle()
  return mapAnswer(await ask(piece), (found) => found?.body ?? null)
}

/** The words of one page from the first until they are kept or let go, whatever becomes of the screen. */
export function openPage(uid: string, mode: Mode) {
  const key = hardDayDraftKey(uid, mode)
  let id: string | undefined
  let sent: string[] = []
  /** They were sent on an earlier visit, and may stand in Writing since. */
  let isEarlier = false
  const page = openWords<Words, PageState, Kept>({
    words: { body: '', to: '', startedAt: null },
    state: OPENING,
    drawn: ({ startedAt }, kept) => ({ startedAt, unkept: kept === 'failed' ? NO_COPY : null }),
    // An emptied page leaves the last words on the phone: only a decision ends them.
    draftOf: (words) =>
      isBlank(words.body + words.to) ? undefined : { ...words, savedAt: Date.now(), ...(id && { id, sent }) },
    shelf: {
      keep: async (draft) => ((await writeDraft(key, draft)) ? 'saved' : 'failed'),
      forget: () => dropDraft(key),
    },
    keepMs: KEEP_MS,
  })
  const { state, show, words } = page
  const fail = (error: string) => {
    warn()
    show({ busy: null, error })
    return false
  }
  const leavePiece = () => {
    id = undefined
    sent = []
  }
  /** What stands in Writing may have been read there: other words than those leave it alone. */
  const leaveOthers = () => {
    if (isEarlier && !sent.includes(textMark(storable(words().body)))) leavePiece()
    isEarlier = false
  }
  const endOffer = () => markOfferDone(uid, isoDay(new Date()))

  /** Every trace of it, also a piece of which the server has never told. True: nothing is left. */
  async function letGo(): Promise<boolean> {
    if (state().busy) return false
    show({ busy: 'let go', error: null })
    // What was kept on an earlier visit may stand in Writing since: only this phone's copy goes.
    if (isEarlier) leavePiece()
    if (id) {
      const stored = await storedBody(id)
      // Written on since in Writing, it is a piece of its own.
      const isOurs = stored.state === 'ready' && stored.value !== null && sent.includes(textMark(stored.value))
      const gone = isOurs ? await deleteOne('writing_pieces', id) : stored
      if (gone.state !== 'ready') return fail(failureWords(gone, NOT_DELETED))
    }
    if (!(await page.end())) {
      page.goOn()
      return fail(NOT_CLEARED)
    }
    page.put({ body: '', to: '', startedAt: null })
    await endOffer()
    return true
  }

  return {
    key,
    mode,
    subscribe: page.subscribe,
    state,
    body: () => words().body,
    to: () => words().to,
    async open() {
      if (state().phase !== 'opening') return
      const copy = await readDraft<Partial<Kept>>(key)
      if (state().phase !== 'opening') return
      if (typeof copy?.body !== 'string' || isBlank(copy.body)) return show({ phase: 'writing' })
      id = copy.id
      sent = copy.sent ?? []
      const stored = id ? await inTime(storedBody(id), { ms: LOOK_MS }).catch(() => null) : null
      if (state().phase !== 'opening') return
      isEarlier = stored?.state !== 'ready'
      if (stored?.state === 'ready' && stored.value !== null) {
        leavePiece()
        if (stored.value === storable(copy.body)) {
          await dropDraft(key)
          return show({ phase: 'writing' })
        }
      }
      const to = cutText(typeof copy.to === 'string' ? copy.to : '', UNSENT_TO_MAX)
      const startedAt = stillRunning(copy.startedAt, Date.now())
      page.put({ body: copy.body, to, startedAt }, { phase: 'writing' })
    },
    typeBody(body: string) {
      const startedAt = words().startedAt ?? (isBlank(body) ? null : Date.now())
      page.change({ body, startedAt }, { error: null })
    },
    typeTo: (to: string) => page.change({ to }, { error: null }),
    keepCopy: page.keep,
    /** True where nothing was written: then there is nothing to choose, and the page can close. */
    async finish(): Promise<boolean> {
      if (isBlank(words().body)) return letGo()
      void page.keep()
      show({ phase: 'choosing', choice: 'seal', error: null })
      return false
    },
    writeOn: () => show({ phase: 'writing', error: null }),
    async keep(choice: Choice): Promise<void> {
      const { body, to, startedAt } = words()
      if (state().busy || isBlank(body)) return
      show({ busy: choice, choice, error: null })
      const text = storable(body)
      leaveOthers()
      id ??= uuidv4()
      sent = [...new Set([...sent, textMark(text)])]
      await page.keep({})
      const unsent = mode === 'unsent'
      const answer = await addOnce(
        'writing_pieces',
        {
          id,
          user_id: uid,
          kind: unsent ? 'letter' : 'reflection',
          title: null,
          body: text,
          format: 'plain',
          visibility: 'private',
          // What was begun before midnight is about that day.
          local_date: isoDay(new Date(stillRunning(startedAt, Date.now()) ?? Date.now())),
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
      if (answer.state !== 'ready') return void fail(failureWords(answer, NOT_KEPT))
      await page.end()
      await endOffer()
      success()
      show({ phase: 'done', busy: null })
    },
    letGo,
  }
}
