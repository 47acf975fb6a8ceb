/** A person's chat with one bot, as their list of chats shows it. */
export type BotChat = {
  chatId: string
  botId: string
  username: string
  name: string
  /** Who made the bot, as people see them. */
  ownerName: string
  muted: boolean
  blocked: boolean
  lastBody: string | null
  lastFromBot: boolean
  lastAt: string | null
  unread: boolean
}

/** Under a bot's message. The data goes back to the bot when it is pressed. */
export type BotButton = { text: string; data: string }

/** Quick replies that a message sets below the field, or the word that takes them away. */
export type BotKeyboard = { rows: string[][]; oneTime: boolean; placeholder: string | null } | { remove: true }

export type BotMedia = {
  kind: 'photo' | 'document'
  /** In the private bucket of the bots' files. */
  path: string
  mime: string
  size: number | null
  name: string | null
  width: number | null
  height: number | null
}

export type BotMessage = {
  id: string
  fromBot: boolean
  body: string
  buttons: BotButton[][]
  createdAt: string
  editedAt: string | null
  /** It stays in the chat and says so. */
  deletedAt: string | null
  replyTo: string | null
  keyboard: BotKeyboard | null
  media: BotMedia | null
  changedAt: string
}

export type BotCommand = { command: string; description: string }

/** What anybody can see of a bot. */
export type BotProfile = {
  botId: string
  username: string
  name: string
  description: string | null
  ownerId: string
  ownerName: string
  commands: BotCommand[]
}
