export type ChatKind = 'circle' | 'dm'

/** One chat as one person has it. A circle's messages stand in its channels; without one, all of them are meant. */
export type ThreadKey = {
  uid: string
  kind: ChatKind
  id: string
  channelId: string | null
  /** The general channel, which also has what stands in none. */
  isGeneral?: boolean
}

/** What is sent along from this phone, until it is uploaded. Its address needn't tell what it is: in a browser it has no ending. */
export type LocalFile = {
  kind: 'photo' | 'voice' | 'file'
  uri: string
  name: string | null
  /** "application/pdf", where the phone knows it: others' phones open it by that. */
  type?: string | null
}

/** A message as the phone holds it, under the id that it has from its first moment on. */
export type ChatMessage = {
  id: string
  /** The host's is `HOST_ID`; null once an account is gone. */
  userId: string | null
  content: string
  /** A path of an uploaded file, or a known sticker or GIF. */
  mediaUrl: string | null
  viewOnce: boolean
  viewedAt: string | null
  replyToId: string | null
  createdAt: string
  editedAt: string | null
  pinnedAt: string | null
  /** In the order in which they came. */
  reactions: { userId: string; emoji: string }[]
  /** The whole row, with what cards of other features have asked for. */
  row: Record<string, unknown>
  /** Only here: on its way, or not gone out. */
  sending?: 'under way' | 'failed'
  file?: LocalFile
}

/** Whether others may have it: only then can it be pinned, saved, answered or taken back on the server. */
export const isSent = (message: ChatMessage): boolean => !message.sending
