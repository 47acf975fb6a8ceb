import type { Answer } from './data/answer'
import type { OwnWords } from './data/failure-words'
import type { IconName } from './icon-name'

/** What a chat tells the tools and cards of other features. */
export type ChatFacts = {
  uid: string
  /** A circle's chat, or that of two people. `peerId` is null once the other has left. */
  chat: { kind: 'circle'; id: string } | { kind: 'dm'; id: string; peerId: string | null; isBlocked: boolean }
  title: string
  /** The channel of a circle that is open. */
  channelId: string | null
  members: { id: string; name: string; username: string }[]
  /** One's own, in a circle: `canModerate` tells what it allows. */
  role: 'owner' | 'admin' | 'member'
  /** The words that aren't sent yet. They are asked for, since each key would else draw the chat anew. */
  composer: { text: () => string; write: (text: string) => void }
}

/** A tool's panel over the chat, and what opened it. */
export type ToolPanel = {
  visible: boolean
  onClose: () => void
  from: 'tray' | 'header' | 'held send' | 'link'
}

/** What a tool gives to the chat besides its panel. Its `when` is asked before anything of it is offered. */
export type ChatTool = {
  /** Its row in the tray. */
  row: { label: string; icon: IconName }
  /** Other ways to its panel: a button of the chat's header, the send button held down. */
  alsoFrom?: ('header' | 'held send')[]
  /**
   * Takes a typed line such as "/remind me …" in place of sending it, also where `when` doesn't hold. Null at once for any
   * other line. A text says what is wrong with it.
   */
  reads?: (line: string, chat: ChatFacts) => Promise<string | TakenLine> | null
}

/** What a tool does with a line. The composer has it back where that fails. */
export type TakenLine = {
  /** Answers what to say then. The id stays when the same line is sent once more. */
  write: (id: string) => Promise<Answer<string>>
  failed: OwnWords
}

/** A message as it was read. `row` also holds what a card has asked for in `columns`. */
export type ChatMessage = {
  id: string
  userId: string | null
  content: string
  createdAt: string
  row: Record<string, unknown>
}

export type MessageCard = {
  /** What comes along with a circle's messages for this card, as the query names it: "circle_polls(id, question)". */
  columns?: string
}
