import type { BotCommand, BotKeyboard, BotMedia, BotMessage } from '../records'

/** So many of a chat's newest messages are shown. */
export const MOST = 200

/** What a chat holds, and up to which change of it the phone knows. */
export type Talk = { messages: BotMessage[]; until: string | null }

/** Instants of the server's, which have more digits than a date here. */
const later = (a: string | null, b: string | null) => ((a ?? '') > (b ?? '') ? a : b)

/**
 * A chat with what has changed in it, oldest first; the same one where nothing did. Its mark comes from the changes and not
 * from what is shown: they may all be of messages that stand further back.
 */
export function withChanges(talk: Talk, changes: readonly BotMessage[]): Talk {
  const byId = new Map(talk.messages.map((message) => [message.id, message]))
  const newer = changes.filter(({ id, changedAt }) => changedAt > (byId.get(id)?.changedAt ?? ''))
  if (newer.length === 0) return talk
  for (const message of newer) byId.set(message.id, message)
  const messages = [...byId.values()].sort((a, b) =>
    a.createdAt < b.createdAt ? -1 : a.createdAt > b.createdAt ? 1 : 0,
  )
  const until = newer.reduce((last, { changedAt }) => later(last, changedAt), talk.until)
  return { messages: messages.slice(-MOST), until }
}

export type ActiveKeyboard = Exclude<BotKeyboard, { remove: true }> & { messageId: string }

/** The quick replies in force: the newest that a bot's message set, unless they were taken away or used up. */
export function activeKeyboard(messages: readonly BotMessage[]): ActiveKeyboard | null {
  const at = messages.findLastIndex(({ fromBot, keyboard }) => fromBot && keyboard)
  const { id: messageId = '', keyboard = null } = messages[at] ?? {}
  if (!keyboard || 'remove' in keyboard) return null
  if (keyboard.oneTime && messages.slice(at + 1).some(({ fromBot }) => !fromBot)) return null
  return { ...keyboard, messageId }
}

/** The commands that begin as what was typed does; null while it is no command. */
export function commandsFor(commands: readonly BotCommand[], typed: string): BotCommand[] | null {
  const begun = /^\/(\S*)$/.exec(typed)?.[1]?.toLowerCase()
  return begun === undefined ? null : commands.filter(({ command }) => command.startsWith(begun))
}

/** A message in one line. */
export function previewOf({ deletedAt, body, media }: BotMessage): string {
  if (deletedAt) return 'Message deleted'
  if (body || !media) return body
  return media.kind === 'photo' ? 'Photo' : (media.name ?? 'File')
}

/** A photo's width divided by its height, as it is shown. */
export const ratioOf = ({ width, height }: Pick<BotMedia, 'width' | 'height'>, measured?: number): number =>
  Math.min(2, Math.max(0.5, measured ?? (width && height ? width / height : 4 / 3)))

const EDITABLE_MS = 48 * 3_600_000

export type Choice = 'reply' | 'change' | 'share'

/** What one can do with a message. */
export function choicesFor(message: BotMessage, isBlocked: boolean, now: number): Choice[] {
  if (message.deletedAt) return []
  const isFresh = now - Date.parse(message.createdAt) < EDITABLE_MS
  const choices: (Choice | false)[] = [
    !isBlocked && 'reply',
    !isBlocked && !message.fromBot && !message.media && isFresh && 'change',
    message.body !== '' && 'share',
  ]
  return choices.filter((choice) => choice !== false)
}
