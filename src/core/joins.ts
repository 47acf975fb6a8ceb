import type { NoticeTap } from '@/platform/notifications'
import type { TableName } from './data/changed'
import type { OutboxItem, OutboxSender } from './data/outbox'
import type { DayKind, DayKindFacts } from './day/day-lines'
import type { DaySource } from './day/day-source'
import type { Measured } from './day/measured'
import type { IconName } from './icon-name'
import type { NoticeType } from './notices'
import type { CardAt, PlaceName } from './places'

/**
 * What a feature gives to the rest of the app, in its own `joins.ts`. These files are found by their name and run at the
 * start: load the code behind a line when it is first called, so that the first screen waits for none of it.
 */
export type Joins = {
  /**
   * Whatever must hold for the person who is signed in, or for nobody (an empty id): reminders, the phone's registration.
   * Called at the start, when the person changes, when the app comes to the front, when a new day begins, after quiet
   * mode was turned on or off, and once the line is back where one of them had asked for that (`tellOnceBack`); never again
   * before the last call has ended. `before` is whom the last call was about, null at the start.
   */
  session?: (userId: string, before: string | null) => Promise<unknown>
  /** Tables that decide what `session` owes, such as what is reminded of: it is called again after writes to them. */
  sessionFollows?: string[]
  /** Load what sends a kind of write that waited on the phone for a connection: long before anything is to be sent. */
  senders?: Record<string, () => Promise<OutboxSender>>
  /** Load what is wanted all at once and comes with no screen, such as the card of a message: long before that, too. */
  ahead?: (() => Promise<unknown>)[]
  /** What a write that waits takes back before it goes, by its kind: that is still sent when its own words are forgotten. */
  takesBack?: Record<string, (data: never) => Pick<OutboxItem, 'kind' | 'data'> | null>
  /** Take a tap on a notification, or on a button of its own: true when no screen is to open. */
  noticeButtons?: (tap: NoticeTap) => Promise<boolean>
  /** Somebody has left this phone, whatever ended their session: take back what would speak of them to the next one. */
  leaving?: (userId: string) => Promise<unknown>
  /** Act on numbers that were just measured, and answer how many habits that ticked. */
  measured?: (userId: string, numbers: Measured) => Promise<number>
  /** Cards on other features' pages, by place and name. The page keeps a table of names for their order. */
  cards?: { [P in PlaceName]?: Record<string, CardAt<P>> }
  /** What of earlier days may come back on Today, for whoever doesn't hide its kind, and the tables that hold it. */
  echoes?: { kind: DayKind; tables: TableName[]; load: (userId: string, days: string[]) => Promise<Echo[]> }
  /** Kinds of line on a day, which the settings name and a person may hide. `day-source.ts` brings the lines. */
  dayKinds?: Record<DayKind, DayKindFacts>
  /** Rows of the menu, by their path. None shows before the app has that path. */
  menu?: Record<string, MenuRow>
  /** Kinds of reminder that `layNudges()` lays. */
  nudges?: Record<string, NudgeFacts>
  /** Types of notice that the server writes for the inbox. */
  notices?: Record<string, NoticeType>
  /** The tables that hold a person's own records, for the copy of their data. */
  tables?: OwnTable[]
  /** Keys of the phone's store that belong to a person without holding their id: see `core/data/phone-keys.ts`. */
  keys?: PhoneKeys
}

export type MenuRow = {
  section: 'bodyDay' | 'makeKeep' | 'lookBack' | 'together' | 'searchAlerts'
  icon: IconName
  /** Its name, or the key of a text; the line under it then has the same key with ".sub". */
  text: string
  line?: string
  /** It only shows once this table can be read. */
  table?: string
}

export type NudgeFacts = {
  /** Who stays when a day is full: from 1, which goes first, to 5. */
  rank: number
  /** Only the next one is ever laid: there is nothing to thin out, and a missed one is missed for a week. */
  weekly?: true
  /** It fits into a full day, and leaves the others their places. */
  takesNoPlace?: true
}

/** A line about something of an earlier day: "A letter from Sana arrived". */
export type Echo = {
  kind: DayKind
  /** Tells it apart from others of its kind, also where two tables tell of the same. */
  id: string
  date: string
  emoji: string
  text: string
  href: string
}

export type OwnTable = {
  name: string
  /** The column that holds the person's id; "user_id" unless said. Of several, a row is theirs by any. */
  owner?: string | readonly string[]
  columns?: string
  /**
   * Columns that tell a person's rows apart and never change; "created_at" and "id" unless said. Rows are read in their
   * order, each page after the last row of the one before.
   */
  order?: string[]
}

export type PhoneKeys = {
  /** Forgotten with the account. A key that ends in a colon stands for all that begin so. */
  account?: readonly string[]
  /** The same for keys that name something of theirs, such as a habit. Asked while everything is still there. */
  accountOf?: (userId: string) => Promise<readonly string[]>
  /** Forgotten at every sign-out: they would remind the next person on this phone. */
  session?: readonly string[]
}

/** Where the features' files are found. What a day collects is read later than the rest, by who first shows a day. */
export type Features = { joins: () => Joins[]; daySources: () => Promise<DaySource[]> }

let features: Features = { joins: () => [], daySources: async () => [] }

/** Called once, before anything asks. */
export const setFeatures = (found: Features) => {
  features = found
}

export const allJoins = (): Joins[] => features.joins()

/** What all features give of one kind. */
export const joined = <K extends keyof Joins>(kind: K): NonNullable<Joins[K]>[] =>
  features
    .joins()
    .map((joins) => joins[kind])
    .filter((given) => given !== undefined)

export const daySources = (): Promise<DaySource[]> => features.daySources()

/** As a table of names puts them. What it doesn't name follows, so that a new feature needn't stand in it. */
export function inOrder<T>(given: readonly T[], names: readonly string[], nameOf: (one: T) => string): T[] {
  const place = (one: T) => (names.indexOf(nameOf(one)) + 1 || names.length + 1) - 1
  return [...given].sort((a, b) => place(a) - place(b))
}
