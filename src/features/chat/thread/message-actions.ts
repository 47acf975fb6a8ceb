import { type Answer, ask, failed } from '@/core/data/answer'
import { anyTable, otherTable } from '@/core/data/backend'
import { makeLastPress, surely } from '@/core/data/last-press'
import { oneAtATime } from '@/core/data/one-at-a-time'
import { keptUntilAnswered, sendOnlyYou } from '@/core/data/only-you'
import { callOver } from '@/core/data/write-over'
import { deleteOne, rowName, updateOne } from '@/core/data/writes'
import { reactionLanded } from '@/ui/emoji/reactions'
import type { ChatKind, ChatMessage, ThreadKey } from './chat-message'
import { messageOf, OWN_COLUMNS, TABLES } from './rows'
import { putOutOfSight, show, take, tellReacted, threadOf, whileChanging } from './thread-store'

const messagesOf = ({ kind }: ThreadKey) => TABLES[kind].messages

/**
 * Changes one's own words, of which the person has `seen` these. They show at once, and as they were again when the server
 * refuses, or when another phone has changed them since. Of quick edits the last one stays, also when an earlier one takes
 * longer.
 */
export function edit(key: ThreadKey, id: string, content: string, seen: readonly string[]): Promise<Answer<unknown>> {
  const shown = (message: ChatMessage) => ({ ...message, content, editedAt: new Date().toISOString() })
  const { inTurn, knows } = edits.get(id) ?? { inTurn: oneAtATime(), knows: [] }
  const known = [...new Set([...knows, ...seen])]
  edits.set(id, { inTurn, newest: shown, knows: [...known, content] })
  const isNewest = () => edits.get(id)?.newest === shown
  const write = async (): Promise<Answer<unknown>> => {
    const answer = isNewest() ? await changeWords(key, id, content, known) : null
    // Newer words go over these, and tell what becomes of them.
    if (!answer || !isNewest()) return { state: 'ready', value: null }
    // Without an answer these words may stand there.
    if (answer.state !== 'failed' || answer.why !== 'offline') edits.delete(id)
    // Others may have them already, though nobody answered the phone.
    const isThere = threadOf(key).held.some((message) => message.id === id && message.content === content)
    return isThere ? { state: 'ready', value: null } : answer
  }
  return whileChanging(key, id, shown, () => inTurn(write))
}

/** By message, as long as one is being written or got no answer: with all the words that the person knows of it. */
const edits = new Map<string, { inTurn: ReturnType<typeof oneAtATime>; newest: unknown; knows: string[] }>()

async function changeWords(key: ThreadKey, id: string, content: string, known: string[]): Promise<Answer<unknown>> {
  const table = messagesOf(key)
  const seen = known.map((words) => ({ content: words }))
  const changed = await callOver(table, id, { content }, seen, () => change(key, id, { content }))
  if (changed.state !== 'failed' || changed.why !== 'newer') return changed
  const now = await ask(anyTable(table).select(OWN_COLUMNS.join()).eq('id', id).maybeSingle())
  const row = now.state === 'ready' ? (now.value as Record<string, unknown> | null) : null
  if (row) take(key, [messageOf(row)])
  return row?.deleted_at ? failed('gone') : changed
}

const deletedNow = () => ({ deleted_at: new Date().toISOString() })

/** Takes back one's own message for everybody; whoever leads a circle also what its host said. It is out of sight at once. */
export const unsend = (key: ThreadKey, id: string): Promise<Answer<unknown>> =>
  keptUntilAnswered(key.uid, 'chat_removal', `${key.kind} ${id}`, () =>
    whileChanging(
      key,
      id,
      () => null,
      () => change(key, id, deletedNow()),
    ),
  )

/** Takes back a message for which that was pressed before the app was closed. */
export const sendRemoval = sendOnlyYou((_uid, about) => {
  const [kind, id = ''] = about.split(' ')
  return updateOne(TABLES[kind as ChatKind].messages, id, deletedNow())
})

async function change(key: ThreadKey, id: string, words: { content?: string; deleted_at?: string }) {
  const stored = await updateOne(messagesOf(key), id, words, { back: OWN_COLUMNS as never[] })
  if (stored.state === 'ready') take(key, [messageOf(stored.value)])
  return stored
}

/** Takes a message out of one's own sight. */
export async function hide(key: ThreadKey, id: string): Promise<Answer<unknown>> {
  const hidden = await whileChanging(
    key,
    id,
    () => null,
    async () => {
      const row = { user_id: key.uid, scope: key.kind, message_id: id }
      const answer = await surely(`hidden ${id}`, () => ask(otherTable('message_hidden').insert(row)))
      if (answer.state !== 'ready' && !(answer.state === 'failed' && answer.why === 'taken')) return answer
      putOutOfSight(key, [id])
      return { state: 'ready' as const, value: null }
    },
  )
  return hidden
}

const press = makeLastPress<boolean>()

/** Adds one's reaction to a message, or takes it back. It shows at once, and presses while it is being written aren't lost. */
export async function react(key: ThreadKey, id: string, emoji: string): Promise<Answer<unknown>> {
  const message = threadOf(key).held.find((one) => one.id === id)
  if (!message || message.sending) return failed('gone')
  const row = { message_id: id, user_id: key.uid, emoji }
  const isMine = message.reactions.some((one) => one.userId === key.uid && one.emoji === emoji)
  let answer: Answer<unknown> = { state: 'ready', value: null }
  const place = `${id}:${emoji}`
  const wanted = pressed.get(place) ?? isMine
  pressed.set(place, !wanted)
  const shown = (now: ChatMessage) => {
    const isOn = pressed.get(place)
    return isOn === undefined ? now : { ...now, reactions: isOn ? including(now, row) : othersThan(now, row) }
  }
  await whileChanging(key, id, shown, async () => {
    const stored = await press(place, isMine, !wanted, async (isOn) => {
      answer = await writeReaction(key, row, isOn)
      return answer.state === 'ready'
    })
    if (stored !== undefined) pressed.delete(place)
  })
  return answer
}

const pressed = new Map<string, boolean>()

type Reaction = { message_id: string; user_id: string; emoji: string }

async function writeReaction(key: ThreadKey, row: Reaction, isOn: boolean): Promise<Answer<unknown>> {
  const table = TABLES[key.kind].reactions
  const { message_id: id, emoji } = row
  if (!isOn) {
    const gone = await deleteOne(table, row)
    if (gone.state === 'ready') setReactions(key, id, (message) => othersThan(message, row))
    return gone
  }
  const answer = await surely(rowName(table, row), () => ask(anyTable(table).insert(row)))
  const isThere = answer.state === 'ready' || (answer.state === 'failed' && answer.why === 'taken')
  if (!isThere) return answer
  reactionLanded(id, emoji)
  setReactions(key, id, (message) => including(message, row))
  return { state: 'ready', value: null }
}

const including = (message: ChatMessage, row: Reaction) =>
  message.reactions.some(({ userId, emoji }) => userId === row.user_id && emoji === row.emoji)
    ? message.reactions
    : [...message.reactions, { userId: row.user_id, emoji: row.emoji }]

const othersThan = ({ reactions }: ChatMessage, { user_id, emoji }: Reaction) =>
  reactions.filter((one) => one.userId !== user_id || one.emoji !== emoji)

function setReactions(key: ThreadKey, id: string, to: (message: ChatMessage) => ChatMessage['reactions']) {
  const thread = threadOf(key)
  thread.held = thread.held.map((message) => (message.id === id ? { ...message, reactions: to(message) } : message))
  tellReacted(thread, id)
  show(thread)
}
