import { cutText } from '@/core/cut-text'
import { dateWords } from '@/core/date-words'
import { plainLetters } from '@/core/find-words'
import type { IconName } from '@/core/icon-name'

type KindFacts = {
  label: string
  /** How a sentence calls one: "You wrote a poem". */
  phrase: string
  icon: IconName
  /** Stands in an empty page. */
  hint: string
  serif: boolean
}

const facts = (label: string, phrase: string, icon: IconName, hint: string, serif = true): KindFacts => ({
  label,
  phrase,
  icon,
  hint,
  serif,
})

export const KINDS = {
  poem: facts('Poem', 'a poem', 'create-outline', 'One line is enough to start…'),
  essay: facts('Essay', 'an essay', 'document-text-outline', 'What are you working out…'),
  letter: facts('Letter', 'a letter', 'mail-outline', 'Dear…'),
  reflection: facts('Reflection', 'a reflection', 'moon-outline', 'Looking back on it…'),
  story: facts('Story', 'a story', 'book-outline', 'It started when…'),
  review: facts('Review', 'a review', 'star-outline', 'What did you make of it…', false),
  free: facts('Free write', 'a free write', 'pencil-outline', 'Anything at all…', false),
} satisfies Record<string, KindFacts>

export type WritingKind = keyof typeof KINDS
export const WRITING_KINDS = Object.keys(KINDS) as WritingKind[]

export const isWritingKind = (kind: unknown): kind is WritingKind =>
  typeof kind === 'string' && Object.hasOwn(KINDS, kind)

/** A newer app may know more kinds. */
export const knownKind = (kind: string): WritingKind => (isWritingKind(kind) ? kind : 'free')

type VisibilityFacts = { label: string; icon: IconName; blurb: string }

export const VISIBILITIES = {
  private: { label: 'Only you', icon: 'lock-closed-outline', blurb: 'Nobody else can ever see this.' },
  circles: { label: 'My circles', icon: 'people-outline', blurb: 'Anyone who shares a circle with you.' },
  public: { label: 'Public', icon: 'globe-outline', blurb: 'Anyone signed in to Wendlow.' },
} satisfies Record<string, VisibilityFacts>

export type Visibility = keyof typeof VISIBILITIES
export const WRITING_VISIBILITIES = Object.keys(VISIBILITIES) as Visibility[]

export const isBlank = (text: string): boolean => !/\S/.test(text)

/** Tags don't count, nor do they join the words beside them. */
export function countWords(text: string | null | undefined): number {
  const whole = text ?? ''
  const tagged = whole.lastIndexOf('>') + 1
  const bare = whole.slice(0, tagged).replace(/<[^>]+>/g, ' ') + whole.slice(tagged)
  return bare.match(/\S+/g)?.length ?? 0
}

/** Null where a text is read in a moment. */
export const readingMinutes = (words: number): number | null => (words < 40 ? null : Math.ceil(words / 180))

export const wordsLabel = (words: number, digits = words.toLocaleString()): string =>
  `${digits} ${words === 1 ? 'word' : 'words'}`

/** The first line that says something, for a piece without a title. */
export function derivedTitle(text: string | null | undefined, most = 60): string | null {
  const line = /\S.*/.exec(text ?? '')?.[0].trim()
  if (!line) return null
  return line.length <= most ? line : `${cutText(line, most).trimEnd()}…`
}

/** Whether a piece is of that kind, and what a list knows of it holds the words. */
export const isLike = (
  { kind, title, opening }: { kind: string; title: string | null; opening: string },
  wanted: string | null,
  words: string,
): boolean =>
  (wanted === null || kind === wanted) &&
  [title, opening].some((text) => text && plainLetters(text).includes(plainLetters(words)))

/** The first two lines that say something. */
export const previewOf = (text: string): string =>
  text
    .split('\n')
    .filter((line) => !isBlank(line))
    .slice(0, 2)
    .join('\n')

/** "Shared with Book club, Family and 2 more", without a full stop. */
export function sharedWithLabel(names: readonly string[]): string {
  const [first, second] = names
  if (!first) return ''
  if (!second) return `Shared with ${first}`
  return names.length === 2
    ? `Shared with ${first} and ${second}`
    : `Shared with ${first}, ${second} and ${names.length - 2} more`
}

export const pieceDay = (day: string): string => dateWords(day, 'dateAndYear')

type Flags = { sealed: boolean; unsent: boolean; hard_day: boolean }

/** Written for nobody else, whatever its author chooses later: lists don't show its words. */
export const isClosed = ({ sealed, unsent, hard_day }: Flags): boolean => sealed || unsent || hard_day
