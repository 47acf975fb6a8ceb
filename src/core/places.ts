import type { ComponentType } from 'react'
import type { ChatFacts, ChatMessage, ChatTool, MessageCard, ToolPanel } from './chat-places'
import type { DayKind } from './day/day-lines'
import type { DaySettings } from './day/day-settings'

/** How a mood feels: pleasant or not, and with how much energy. */
export type MoodFamily = 'pleasant_high' | 'pleasant_low' | 'unpleasant_high' | 'unpleasant_low' | 'neutral'

/** A habit with its days, as Today has loaded it. */
export type HabitFacts = {
  id: string
  name: string
  icon: string | null
  /** "daily", "weekly" or "custom_days". */
  frequency: string
  customDays: number[]
  createdAt: string
  /** When and where it is done: "After I write today's page". */
  cue: string | null
  logs: { date: string; status: string }[]
}

/** What Today tells its cards. Each takes what it needs, and loads its own data. */
export type TodayFacts = {
  uid: string
  /** The local day, "YYYY-MM-DD". */
  date: string
  /** The day's mood; null while nobody has said. */
  family: MoodFamily | null
  heavy: boolean
  /** A support card stands above. */
  support: boolean
  /** That card stays as long as what it has opened is read, whatever the day's mood is by then. */
  holdSupport: (isRead: boolean) => void
  /** The day's one small idea, and where it leads. */
  suggestion: { text: string; href: string } | null
  /** Heavy, or with support offered: whatever isn't needed keeps low. */
  quiet: boolean
  /** The check-ins and pages have been read. Until then the mood may still change, and what follows from it. */
  moodKnown: boolean
  /** Today's page is begun. Until it is, no card's button may outshine "Write today". */
  hasPage: boolean
  /** Null while nobody knows what is hidden. */
  settings: DaySettings | null
  /** Those that aren't archived; none while they load. */
  habits: HabitFacts[]
  /** Puts a day of a habit that a card has written into what Today shows. */
  habitWritten: (habitId: string, day: string, status: string | null) => void
  /** The local day on which the account was made. */
  joinedOn: string | null
  /** How high the card was on this phone when Today was last left; 0 where it wasn't, or below today's page. */
  height: number
}

type Person = { uid: string }
type Day = Person & {
  date: string
  isToday: boolean
  family: MoodFamily | null
  /** The kinds of lines that the person hides; null while nobody knows. */
  hidden: DayKind[] | null
}
type Goal = Person & {
  goalId: string
  title: string
  isMember: boolean
  /** The owner or a co-lead. */
  canEdit: boolean
  isPublic: boolean
  completed: boolean
}
type Circle = Person & { circleId: string; title: string }
type Member = Person & {
  circleId: string
  memberId: string
  username: string
  name: string
  /** Closes the sheet on which the row stands, before one is led away. */
  onLeave?: () => void
}

/** The places on a page where cards of other features stand, with what the page tells them. */
export type Places = {
  today: TodayFacts
  /** On a day's page, above what the day has collected. */
  day: Day
  /** At its top, above what was written. */
  'day above': Day
  /** On the journal's progress, between its moods and its words. */
  progress: Person
  /** Above one's plans, and below those that run. */
  plans: Person
  'plans below': Person
  /** Above one's team goals. */
  'team goals': Person
  /** A team goal's page: this week, who may join, and what else aims at the goal. */
  'goal week': Goal
  'goal people': Goal
  'goal below': Goal
  /** Below the list of one's circles. */
  circles: Person
  circle: Circle
  /** On the row of another member of a circle: small buttons for what one can begin with them. */
  'circle member': Member
  /** Above the messages of a direct chat. */
  'direct chat': { conversationId: string }
  /** What a chat can do besides sending words. */
  'chat tools': ChatFacts & ToolPanel
  /** In place of a message's words, where `when` knows it. */
  'chat message': ChatFacts & {
    message: ChatMessage
    /** Found, or jumped to. */
    isLit: boolean
  }
  /** Above the list of one's chats. */
  chats: Person
  /** On the page of somebody else who has an account: what one can begin with them. */
  person: Person & { personId: string; username: string; name: string }
  /** Above one's notices. */
  inbox: Person
  /** On skincare's home: what is to do today. */
  skincare: Person & { date: string }
  /** The sheet that writes down in a tap what somebody did today. */
  'add to today': { visible: boolean; onClose: () => void }
  /** On a habit's page, below its daily reminder. Not for one that was archived. */
  habit: Person & { habitId: string; name: string }
  /** Rows among the notification settings. Each begins with the kit's `Rule`. */
  'notification settings': Person
  /** At their end. */
  'notification settings below': Person
}
export type PlaceName = keyof Places

/** A card for another feature's page. It draws nothing while it has nothing to show, and brings its own room below. */
export type PlacedCard<Facts> = {
  /** Asked before the card's code is loaded. */
  when?: (facts: Facts) => boolean
  card: () => Promise<ComponentType<Facts>>
}

type More = { 'chat tools': ChatTool; 'chat message': MessageCard }

/** What a feature gives to a place. */
export type CardAt<P extends PlaceName> = PlacedCard<Places[P]> & (P extends keyof More ? More[P] : unknown)
