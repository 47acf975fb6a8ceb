/*
 * Turns a stored row into the message that the chat works with. Plain columns are only renamed;
 * buttons, keyboard and media arrive as unknown and are checked piece by piece. A broken piece is
 * dropped or becomes null, so one bad button doesn't cost the message.
 */
import type { BotButton, BotKeyboard, BotMedia, BotMessage } from '../records'

/** As the server stores it. What a bot has sent along is its program's, and read with care. */
export type MessageRow = {
  id: string
  from_bot: boolean
  body: string
  buttons: unknown
  created_at: string
  changed_at: string
  edited_at: string | null
  deleted_at: string | null
  reply_to: string | null
  reply_keyboard: unknown
  media: unknown
}

/**
 * Has to name the same columns as `MessageRow`; the compiler doesn't compare the two.
 */
export const COLUMNS =
  'id, from_bot, body, buttons, created_at, changed_at, edited_at, deleted_at, reply_to, reply_keyboard, media'

export const messageOf = (row: MessageRow): BotMessage => ({
  id: row.id,
  fromBot: row.from_bot,
  body: row.body,
  buttons: buttonsOf(row.buttons),
  createdAt: row.created_at,
  changedAt: row.changed_at,
  editedAt: row.edited_at,
  deletedAt: row.deleted_at,
  replyTo: row.reply_to,
  keyboard: keyboardOf(row.reply_keyboard),
  media: mediaOf(row.media),
})

type Parts = Record<string, unknown>
/**
 * Arrays pass as well, but the fields asked of them are then undefined and fail the checks that
 * follow.
 */
const partsOf = (value: unknown): Parts | null => (value && typeof value === 'object' ? (value as Parts) : null)
const text = (value: unknown): string | null => (typeof value === 'string' ? value : null)
/**
 * 0, negative numbers and NaN all become null, so a size that is there can be divided by.
 */
const above0 = (value: unknown): number | null => (typeof value === 'number' && value > 0 ? value : null)

/** Rows with what they hold that is whole; none that is empty. */
const rowsOf = <One>(value: unknown, read: (one: unknown) => One | null): One[][] =>
  (Array.isArray(value) ? value : [])
    .map((row) => (Array.isArray(row) ? row : []).map(read).filter((one) => one !== null))
    .filter((row) => row.length > 0)

/**
 * A label must not be empty, while empty `data` is let through.
 */
const buttonsOf = (value: unknown): BotButton[][] =>
  rowsOf(value, (one) => {
    const { text: label, data } = partsOf(one) ?? {}
    return typeof label === 'string' && label && typeof data === 'string' ? { text: label, data } : null
  })

/**
 * `remove` wins over any rows beside it. A keyboard left without rows counts as none.
 */
function keyboardOf(value: unknown): BotKeyboard | null {
  const parts = partsOf(value)
  if (!parts) return null
  if (parts.remove === true) return { remove: true }
  // `||` makes an empty label null, which `rowsOf` then drops: [['Yes', ''], [5]] becomes
  // [['Yes']].
  const rows = rowsOf(parts.rows, (label) => text(label) || null)
  return rows.length > 0 ? { rows, oneTime: parts.one_time === true, placeholder: text(parts.placeholder) } : null
}

/**
 * Path and kind are required, and a kind such as "video" gives null. The rest may be missing.
 */
function mediaOf(value: unknown): BotMedia | null {
  const { kind, path, mime, size, name, width, height } = partsOf(value) ?? {}
  if (typeof path !== 'string' || (kind !== 'photo' && kind !== 'document')) return null
  return {
    kind,
    path,
    mime: text(mime) ?? '',
    size: above0(size),
    name: text(name),
    width: above0(width),
    height: above0(height),
  }
}
