import { type Answer, ask, failed } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { keepCopy } from '@/core/data/copies'
import { inTime } from '@/core/data/in-time'
import { queueWrite } from '@/core/data/outbox'
import { keepPhotoForLater } from '@/core/files/kept-photos'
import { DAY_NUMBER_KEYS, type DayNumberKey, type DayNumbers } from '@/features/health/day-numbers-store'
import { PAGE_DELETION } from './gone-pages'

/** Who may reply to a shared page. With "both" each replier chooses. */
export type CommentMode = 'both' | 'public' | 'private' | 'off'

/** What a save writes of a page, beside its numbers. The content is HTML, as `textToHtml` makes it. */
export type DiaryPage = { content: string; mood: string | null; is_published: boolean; comment_mode: CommentMode }

/** Over a stored page, sharing and replies stay as they are there unless they are given. */
export type PageWords = Pick<DiaryPage, 'content' | 'mood'> & Partial<DiaryPage>

/** The nine numbers beside a page, as stored and as typed. */
export type PageNumbers = Omit<DayNumbers, 'date' | 'updated_at'>
export type TypedNumbers = Record<DayNumberKey, string>

export type QueuedDiaryPage = {
  page: DiaryPage
  numbers: PageNumbers
  /** The page's `updated_at` as this phone last saw it, null without a row, "unknown" when nobody could say. */
  base: string | null
  /** Photos still to upload. */
  photos: string[]
  /** Marks of the versions that this one grew from: it may replace these. */
  from?: string[]
  /** What was chosen here of who may see and reply; the rest stays as the stored page has it. All of it unless said. */
  choices?: Partial<Pick<DiaryPage, 'is_published' | 'comment_mode'>>
  /** The screen said that nobody else can read the page. */
  isPrivate?: boolean
  /** When the draft was written that says the same. */
  draftAt?: string
  /** All that is new, where the words are the page's own or none. */
  beside?: BesideWords | undefined
  /** Marks of the versions of a page that was deleted before, and may be there still: it goes first. */
  deleted?: readonly string[]
  /** Set once the page itself is written. */
  entryId?: string
}

/** What was typed and isn't saved. */
export type DiaryDraft = {
  text: string
  mood: string | null
  metrics: TypedNumbers
  at: string
  /** The page is stored, but not its numbers. */
  pending?: true
  /** Marks of the versions of the page that this one grew from. Any other version is somebody else's words. */
  from?: string[]
  /** New photos, kept in the app's folder: one from the camera is nowhere else. */
  photos?: NewPhoto[]
  /** Whether the page was shared where this was written: private words never become public by themselves. */
  shared?: boolean
  /** Who may reply, where the page doesn't say so yet. */
  replies?: CommentMode
  /** The page's own words and numbers: only what stands beside them is new. */
  untouched?: true
  /** What is new beside the page's own words, or where there are none. */
  beside?: BesideWords
}

/** A mood and numbers that were changed by hand. */
export type BesideWords = { mood?: string | null; metrics: Partial<TypedNumbers> }

/** A photo that isn't uploaded yet. Its id becomes its row's, so that a repeated save doesn't show it twice. */
export type NewPhoto = { id: string; uri: string }

export type DiaryCopy = {
  id: string
  content: string
  mood: string | null
  is_published: boolean
  comment_mode: CommentMode | null
  updated_at: string | null
  metrics: TypedNumbers
}

const COPIES_KEPT = 14

export const diaryDraftKey = (userId: string, date: string) => `wendlow:diary:draft:${userId}:${date}`

export const numbersAsText = (numbers: Partial<PageNumbers> | null | undefined): TypedNumbers =>
  Object.fromEntries(DAY_NUMBER_KEYS.map((key) => [key, String(numbers?.[key] ?? '')])) as TypedNumbers

export const keepDiaryCopy = (userId: string, date: string, copy: DiaryCopy) =>
  void keepCopy(userId, `diary:${date}`, copy, { name: 'diary', keep: COPIES_KEPT })

export type Written = {
  id: string
  updatedAt: string
  isPublished: boolean
  /** Whether the version that was written over was shared. Undefined: it was the one that the screen knows. */
  wasShared?: boolean | undefined
  /** The server refuses a number, and has the words without them. */
  lacksNumbers?: true
}

/** Nobody stands before a dead line for long, but a long page may take its time on a slow one. */
const ANSWER_MS = 8000
const SIGN_MS = 0.2

/**
 * Writes a page over the version that was last changed at `over`, or as the first one of its day with null. Any other
 * version stays untouched, even one that is written at the same moment: the answer is "gone" then, or "taken".
 */
export async function writePage(
  userId: string,
  date: string,
  page: PageWords,
  numbers: PageNumbers,
  over: string | null,
): Promise<Answer<Written>> {
  const patience = ANSWER_MS + page.content.length * SIGN_MS
  const put = async (row: Partial<DiaryPage & PageNumbers>): Promise<Answer<Written>> => {
    const pages = backend.from('journal_entries')
    const write =
      over === null
        ? pages.insert({ ...row, user_id: userId, date })
        : pages.update(row).eq('user_id', userId).eq('date', date).eq('updated_at', over)
    const stop = new AbortController()
    const sent = write.select('id, updated_at, is_published').abortSignal(stop.signal).maybeSingle()
    const answer = await ask(inTime(sent, { ms: patience, stop }))
    if (answer.state !== 'ready') return answer
    if (!answer.value) return failed('gone')
    const { id, updated_at, is_published } = answer.value
    return { state: 'ready', value: { id, updatedAt: updated_at, isPublished: is_published } }
  }

  let words: Partial<DiaryPage> = page
  let saved = await put({ ...words, ...numbers })
  if (saved.state === 'failed' && /comment_mode/i.test(saved.message)) {
    const { comment_mode: _unknown, ...rest } = page
    words = rest
    saved = await put({ ...words, ...numbers })
  }
  if (saved.state !== 'failed' || saved.why !== 'refused') return saved
  // A number that the server refuses must not keep the words from being stored.
  const alone = await put(words)
  return alone.state === 'ready' ? { state: 'ready', value: { ...alone.value, lacksNumbers: true } } : alone
}

/** Keeps a page to send it later, in place of one of the same day or its deletion. False: the phone couldn't keep it. */
export async function queuePage(userId: string, date: string, data: QueuedDiaryPage): Promise<boolean> {
  const photos = await Promise.all(data.photos.map((uri) => keepPhotoForLater(userId, uri)))
  return queueWrite(userId, 'diary_page', date, { ...data, photos }, { insteadOf: PAGE_DELETION })
}
