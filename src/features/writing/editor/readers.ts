import type { Answer } from '@/core/data/answer'
import { failureWords, type OwnWords } from '@/core/data/failure-words'
import { lookAgain } from '@/core/data/long-words/over-known'
import { showDialog } from '@/platform/dialog'
import { success } from '@/ui/haptics'
import { loadPiece, makePiecePrivate, openPieceTo, type Readers, type StoredPiece, sharePiece } from '../pieces-store'
import type { Visibility } from '../writing-rules'
import type { Reach } from './piece-state'
import { NOBODY, type Question, questionOf, reopens, sameReaders } from './readers-rules'

const UNCHANGED = "That didn't change. Check your connection and try again."
export const NOT_SHARED = 'Your writing is saved, but it was not shared. Check your connection and try again.'
const PERHAPS_SHARED =
  "Your writing is saved, but your connection was lost, so we can't tell who can read it. Try again."
const NOT_YET = 'You chose other readers meanwhile. Tap Share to share it with them.'
const SHARE_WORDS: OwnWords = {
  'choose at least one': 'Choose at least one circle.',
  newer: NOT_SHARED,
  otherwise: NOT_SHARED,
}

type Shown = { visibility: Visibility; sharedWith: string[]; reach: Reach }
/** One try, over the readers whom the person was shown. "ask": there are others by now. */
type Step = (seen: Readers, isAsked: boolean) => Promise<boolean | 'ask'>

type Around = {
  id: () => string
  stored: () => StoredPiece | null
  visibility: () => Visibility
  /** The server has said who reads the piece. */
  learn: (piece: StoredPiece, next: Shown) => void
  show: (next: Partial<Shown> & { notice?: string | null; saved?: boolean }) => void
  inTurn: <T>(step: () => Promise<T>) => Promise<T>
  fail: (error: string) => false
  ask?: ((question: Question) => Promise<boolean>) | undefined
  /** Whether the server has the words as they stand on the screen. */
  saveShown: () => Promise<boolean>
}

const failedAs = (answer: Answer<unknown>, why: string) => answer.state === 'failed' && answer.why === why

/**
 * Who reads a piece. That is no part of its words: each press is sent by itself and at once, and what the server answers is
 * shown. "Only you" always goes through. Whatever opens a piece does so only while that stands as it was shown at the press:
 * another phone may have closed it since, and then the person is asked.
 */
export function openReaders({ id, stored, visibility, learn, show, inTurn, fail, ask = askPerson, saveShown }: Around) {
  /** The last press holds. */
  let presses = 0
  /** Where it leads, until it has ended. */
  let way: 'opening' | 'closing' | null = null
  let last: Promise<unknown> = Promise.resolve()
  /** A share got no answer, and nobody could look what became of it. */
  let isUnsure = false
  /** For whom the piece is meant once it is shared, as long as the server doesn't know. */
  let choice: Visibility | null = null
  const now = (): Readers => stored() ?? NOBODY
  const reach = (): Reach => way ?? (isUnsure ? 'unsure' : 'known')

  const of = ({ visibility, shares }: Readers): Shown => ({
    visibility: choice ?? visibility,
    sharedWith: shares.map(({ circle_id }) => circle_id),
    reach: reach(),
  })

  /** Takes a press. What was said of the readers before is over with it, but where nobody reads the piece yet. */
  function press<T>(to: typeof way, step: (press: number) => Promise<T>): Promise<T> {
    presses += 1
    const mine = presses
    way = to ?? way
    show({ reach: reach(), ...(to && { notice: null }) })
    const done = step(mine).finally(() => {
      if (mine !== presses) return
      way = null
      show({ reach: reach() })
    })
    last = done.catch(() => {})
    return done
  }

  /** No circles mean all of them, unless it `lacks` them still. */
  function tell({ visibility, published_at, shares }: Readers, lacks = false) {
    const piece = stored()
    isUnsure = lacks
    if (published_at) choice = null
    // What was said of its readers is over.
    if (!sameReaders(now(), { visibility, published_at, shares })) show({ notice: null })
    if (piece) learn({ ...piece, visibility, published_at, shares }, of({ visibility, published_at, shares }))
  }

  /** An answer that got lost says nothing, and one phone nothing of another: only the row itself tells. */
  async function look(): Promise<boolean> {
    const found = await lookAgain(() => loadPiece(id()))
    if (found.state === 'ready' && found.value) tell(found.value)
    return found.state === 'ready'
  }

  const failUnsure = (): false => {
    isUnsure = true
    return fail(PERHAPS_SHARED)
  }

  /** Sends a press, and asks first where others read the piece by now than those whom the person was shown. */
  async function send(to: Visibility, step: Step, press: number, shown: Readers): Promise<boolean> {
    let isAsked = false
    for (let seen = shown; ; seen = now()) {
      const done = await inTurn(async () => press === presses && (await step(seen, isAsked)))
      if (done && done !== 'ask' && stored()) show({ saved: true })
      if (done !== 'ask') return done
      isAsked = await ask(questionOf(to, now()))
      if (isAsked && press === presses) {
        way = 'opening'
        show({ reach: way })
      }
      if (!isAsked || !(await saveShown())) return false
    }
  }

  /** Lets others read it, or notes for whom it is meant until it is shared. False also where no answer came. */
  const open =
    (to: Visibility, isShare: boolean): Step =>
    async (seen, isAsked) => {
      if (!stored()) return true
      const isSharing = isShare || isAsked
      const isRead = isSharing || seen.published_at !== null
      const published = isSharing && { published_at: new Date().toISOString() }
      const answer = await openPieceTo(id(), { visibility: to, ...published }, seen)
      if (answer.state === 'ready') {
        // Another one may have been pressed since.
        if (choice === to) choice = null
        const isClosed = answer.value.visibility === 'private'
        tell({ ...answer.value, shares: isClosed ? [] : now().shares })
        if (isRead && isClosed) show({ notice: 'Saved privately: sharing is paused.' })
        else if (isRead) success()
        return true
      }
      const isNewer = failedAs(answer, 'newer')
      const isOffline = failedAs(answer, 'offline')
      const hasLooked = (isNewer || isOffline) && (await look())
      // Chosen while it went out to everybody: fewer may read it then.
      const { visibility, published_at } = now()
      const isNarrower = to === 'circles' && visibility === 'public' && published_at !== null
      if (isNewer && isNarrower && !sameReaders(seen, now())) return open(to, isShare)(now(), isAsked)
      const isDone = visibility === to && (published_at !== null) === isRead
      if (isDone || isNewer) return !isDone && to === 'public' ? 'ask' : isDone && isNewer
      if (isRead && isOffline && !hasLooked) return failUnsure()
      // Where nobody reads it yet, the choice waits here for the next save.
      return isRead && fail(failureWords(answer, isSharing ? SHARE_WORDS : UNCHANGED))
    }

  const share =
    (circles: string[], say: (notes: number) => string): Step =>
    async (seen) => {
      let answer = await sharePiece(id(), circles, seen)
      const isOffline = failedAs(answer, 'offline')
      const hasLooked = (isOffline || failedAs(answer, 'newer')) && (await look())
      if (hasLooked && !isOffline) {
        // Whom the person has picked just now may read it, but nobody whom another phone has shut out since.
        if (reopens(circles, seen, now())) return 'ask'
        answer = await sharePiece(id(), circles, now())
      }
      const { visibility, published_at, shares } = now()
      const isThere =
        visibility === 'circles' && published_at && `${of(now()).sharedWith.sort()}` === `${[...circles].sort()}`
      if (failedAs(answer, 'offline') && !(isOffline && hasLooked)) return failUnsure()
      if (answer.state !== 'ready' && !(isOffline && hasLooked && isThere))
        return fail(failureWords(answer, SHARE_WORDS))
      tell({
        visibility: 'circles',
        published_at: published_at ?? new Date().toISOString(),
        shares: isThere ? shares : circles.map((circle_id) => ({ circle_id })),
      })
      show({ notice: say(answer.state === 'ready' ? answer.value : 0) })
      success()
      return true
    }

  return {
    /** As it was read. A copy of this phone tells nothing new. */
    of(readers: Readers, isCopy = false) {
      if (!isCopy) isUnsure = false
      return of(readers)
    },
    /** A press on who reads it has no answer yet. */
    isChanging: () => way !== null,
    async settled(): Promise<void> {
      while (way) await last
    },
    /** For whom it is meant. Nobody reads it before it is shared. */
    take(to: Visibility) {
      choice = to
      show({ visibility: to })
    },
    /** Its words were saved, and the server has said who reads them. */
    written({ visibility, published_at, shares }: StoredPiece, before: Readers) {
      if (choice === visibility) choice = null
      const isSame = before.visibility === visibility && before.published_at === published_at
      if (!isSame) show({ notice: null })
      // A save tells no circles. After a share from here they are the same, though the server has another time for it.
      const circles = isSame || (before.visibility === 'circles' && before.published_at) ? shares : []
      const isOpen = !isSame && visibility === 'circles'
      tell({ visibility, published_at, shares: circles }, isOpen && published_at !== null && circles.length === 0)
      if (isOpen) void inTurn(look)
      // By its turn a press may have stored another one.
      if (choice) void inTurn(async () => choice !== null && open(choice, false)(now(), false))
    },

    choose(to: Visibility): Promise<unknown> {
      const shown = now()
      const isSharing = way === 'opening'
      return press(shown.published_at ? 'opening' : null, async (press) => {
        if (!shown.published_at) {
          choice = to
          show({ visibility: to })
        } else if (to === 'public' && !(await saveShown())) return
        await send(to, open(to, false), press, shown)
        if (isSharing && press === presses && !now().published_at) show({ notice: NOT_YET })
      })
    },
    /** Shares it with those for whom it is meant, where no circles are picked. */
    publish(save: () => Promise<boolean>): Promise<boolean> {
      const shown = now()
      const to = visibility() === 'private' ? 'circles' : visibility()
      return press('opening', async (press) => (await save()) && send(to, open(to, true), press, shown))
    },
    /** Shares it with just these circles. */
    share(circles: string[], say: (notes: number) => string): Promise<boolean> {
      const shown = now()
      return press(
        'opening',
        async (press) => (await saveShown()) && send('circles', share(circles, say), press, shown),
      )
    },
    makePrivate: (): Promise<void> =>
      press('closing', () => {
        choice = null
        if (!stored()) show({ visibility: 'private' })
        return inTurn(async () => {
          if (!stored()) return
          const wasRead = now().published_at !== null
          const answer = await makePiecePrivate(id())
          const isOffline = failedAs(answer, 'offline')
          const isTold = answer.state === 'ready' || failedAs(answer, 'gone') || (isOffline && (await look()))
          if (!isTold || (isOffline && now().visibility !== 'private')) return void fail(UNCHANGED)
          tell(NOBODY)
          success()
          if (!failedAs(answer, 'gone')) show({ saved: true })
          if (wasRead) show({ notice: 'Only you can read this now.' })
        })
      }),
  }
}

const askPerson = ({ title, message, leave, go }: Question): Promise<boolean> =>
  new Promise((answer) =>
    showDialog({
      title,
      message,
      buttons: [
        { text: leave, style: 'cancel', onPress: () => answer(false) },
        { text: go, onPress: () => answer(true) },
      ],
    }),
  )
