import { textToHtml, trimLineEnds } from '@/core/day/diary-text'
import { storable, textMark } from '@/core/text-mark'
import { DAY_NUMBER_KEYS } from '@/features/health/day-numbers-store'
import { type BesideWords, type DiaryDraft, numbersAsText, type TypedNumbers } from '../page-store'
import { anyNumber, storedNumbers } from './number-rules'

/** A page as one phone or the server knows it. */
export type Version = { text: string; mood: string | null; numbers: TypedNumbers }

/**
 * A short mark of what a version says, to tell later whether a page still holds words that were seen here. Sharing a
 * page moves its `updated_at`, and so does a save whose answer got lost: neither is somebody else's text.
 */
export function markOf(content: string, mood: string | null, numbers: TypedNumbers): string {
  const values = DAY_NUMBER_KEYS.map((key) => (key.endsWith('_at') ? numbers[key].slice(0, 5) : numbers[key]))
  return textMark([mood ?? '', ...values, content].join('\n'))
}

/** The same of what stands on the screen. */
export const markOfPage = ({ text, mood, numbers }: Version): string =>
  markOf(textToHtml(storable(text)), mood, numbersAsText(storedNumbers(numbers)))

/** Stops at the first sign, however long the text is. */
export const isBlank = (text: string): boolean => !/\S/.test(text)

export const isEmpty = ({ text, mood, numbers }: Version): boolean => isBlank(text) && !mood && !anyNumber(numbers)

export const sameVersion = (a: Version, b: Version): boolean =>
  trimLineEnds(a.text).trim() === trimLineEnds(b.text).trim() &&
  a.mood === b.mood &&
  DAY_NUMBER_KEYS.every((key) => a.numbers[key].trim() === b.numbers[key].trim())

/** The page that the server or its copy has. */
export type KnownPage = Version & { mark: string; updatedAt: string | null }

const NO_NUMBERS = numbersAsText(null)

/** A draft's own words, also of one that was written by an older app. */
export const versionOf = ({ text, mood, metrics }: DiaryDraft): Version => ({
  text: typeof text === 'string' ? text : '',
  mood: mood || null,
  numbers: { ...NO_NUMBERS, ...metrics },
})

/**
 * What was changed here beside the words, where those are the page's own or none at all. It can go on whichever page the
 * day has by now. Undefined: there are words of this phone's own.
 */
export function besideWords({ text, mood, numbers }: Version, page: Version | null): BesideWords | undefined {
  if (!isBlank(text) && text.trim() !== page?.text.trim()) return undefined
  const old = page?.numbers ?? NO_NUMBERS
  const changed = DAY_NUMBER_KEYS.filter((key) => numbers[key].trim() !== old[key].trim())
  return {
    ...(mood !== (page?.mood ?? null) && { mood }),
    metrics: Object.fromEntries(changed.map((key) => [key, numbers[key]])),
  }
}

/** A newer page with what was added on this phone. */
export function withBeside<Page extends Version>(page: Page, { mood = page.mood, metrics }: BesideWords): Page {
  return { ...page, mood, numbers: { ...page.numbers, ...metrics } }
}

/** An older app's draft doesn't tell, but one without words says it by itself. */
export const besideOf = (draft: DiaryDraft): BesideWords | undefined =>
  draft.untouched ? { metrics: {} } : (draft.beside ?? besideWords(versionOf(draft), null))

/** What a draft brings beside its words. */
const bringsMore = ({ photos, replies }: DiaryDraft): boolean => !!photos?.length || replies !== undefined

/** Whether a draft says nothing that the page or an empty screen wouldn't say without it. */
export const isNothing = (draft: DiaryDraft): boolean =>
  !bringsMore(draft) && (!!draft.untouched || isEmpty(versionOf(draft)))

/**
 * What becomes of a draft when its page is opened: it goes on the page, only its photos, numbers and choices do, the person
 * chooses between it and the page, or all of it is stored already.
 */
export function placeDraft(draft: DiaryDraft, page: KnownPage | null): 'use' | 'add' | 'ask' | 'stored' {
  const version = versionOf(draft)
  if (!page) return 'use'
  const growsFromPage = draft.from ? draft.from.includes(page.mark) : draft.pending || draft.at > (page.updatedAt ?? '')
  // Whoever cleared a page that they knew, and put a photo there, meant it.
  const isBlankByChance = isEmpty(version) && !(growsFromPage && bringsMore(draft))
  if (isBlankByChance || draft.untouched || sameVersion(version, page)) return bringsMore(draft) ? 'add' : 'stored'
  if (growsFromPage) return 'use'
  return besideOf(draft) ? 'add' : 'ask'
}
