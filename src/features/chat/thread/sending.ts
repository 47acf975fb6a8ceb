import { type Answer, failed, isShutOut } from '@/core/data/answer'
import { changed, type TableName } from '@/core/data/changed'
import { draftsKept } from '@/core/data/drafts'
import { inTime } from '@/core/data/in-time'
import { inTurnOf } from '@/core/data/one-at-a-time'
import { type OutboxItem, queueWrite, type SenderAnswer } from '@/core/data/outbox'
import { isSame } from '@/core/data/same'
import { addOnce, updateOne } from '@/core/data/writes'
import { toStoredChatMedia } from '@/core/files/chat-media'
import { uploadChatAudio, uploadChatFile, uploadChatImage } from '@/core/files/photos'
import type { ChatKind, ChatMessage, LocalFile, ThreadKey } from './chat-message'
import type { Outgoing, Send } from './outgoing'
import { messageOf, OWN_COLUMNS, TABLES } from './rows'
import { drop, homeOf, putOutOfSight, take, threadOf } from './thread-store'
import { forgetFile, keepUnsent } from './unsent'

/** The server's word for a file that didn't get there. */
export const NOT_UPLOADED = 'chat:upload'

/** What is sent holds up what follows it for so long at most. */
const HOLDS_UP_MS = 10_000

export const send: Send = async (key, outgoing) => {
  const until = Date.now() + HOLDS_UP_MS
  const shown = held(key, outgoing.id)
  // What waited for this one stands below it.
  const createdAt = shown?.sending === 'under way' && shown.createdAt
  const pending = { ...pendingMessage(key, outgoing), ...(createdAt && { createdAt }) }
  take(key, [pending])
  // At once: the app may be closed while it is uploaded.
  void keepUnsent(
    key,
    threadOf(key).held.filter(({ sending }) => sending),
  )
  // A photo takes longer than the words about it, which belong below it. On a bad line they go all the same.
  const { written } = await inTurnOf(`chat ${key.id} ${key.channelId}`, async () => {
    const written = draftsKept().then(() => write(key, pending))
    await inTime(written, { ms: until - Date.now() }).catch(() => {})
    return { written }
  })
  const answer = await written
  // Others may have answered it already, though nobody answered the phone.
  const isThere = held(key, pending.id)?.sending === undefined && held(key, pending.id) !== undefined
  if (answer.state === 'ready' || isThere) {
    void forgetFile(pending)
    return { state: 'ready', value: null }
  }
  // They may have been taken out of the chat since it was opened: it then says so.
  if (isShutOut(answer)) changed(key.kind === 'circle' ? 'circle_members' : 'conversation_members')
  if (pending.file || pending.mediaUrl) take(key, [{ ...(held(key, pending.id) ?? pending), sending: 'failed' }])
  else drop(key, pending.id)
  return answer
}

/** Shows what waits for the words before it to be sent. */
export const showSending = (key: ThreadKey, outgoing: Outgoing) => take(key, [pendingMessage(key, outgoing)])

/** Where they wait: in the channel in which they were entered. Words that wait nowhere go where they are sent from. */
export function waitsIn(key: ThreadKey, id: string): ThreadKey {
  const home = homeOf(key, id)
  return held(home, id)?.sending ? home : key
}

/** Puts something into the thread that the person may send from there, or throw away. */
export const keepForLater = (key: ThreadKey, outgoing: Outgoing) =>
  take(key, [{ ...pendingMessage(key, outgoing), sending: 'failed' }])

const held = (key: ThreadKey, id: string) => threadOf(key).held.find((message) => message.id === id)

const pendingMessage = ({ uid }: ThreadKey, outgoing: Outgoing): ChatMessage => ({
  id: outgoing.id,
  userId: uid,
  content: outgoing.content,
  mediaUrl: outgoing.mediaUrl ?? null,
  viewOnce: outgoing.viewOnce ?? false,
  viewedAt: null,
  replyToId: outgoing.replyToId,
  createdAt: new Date().toISOString(),
  editedAt: null,
  pinnedAt: null,
  reactions: [],
  row: {},
  sending: 'under way',
  ...(outgoing.file && { file: outgoing.file }),
})

async function write(key: ThreadKey, message: ChatMessage): Promise<Answer<unknown>> {
  const { messages, chat } = TABLES[key.kind]
  let media = message.mediaUrl
  if (!media && message.file) {
    media = await toStoredChatMedia(await upload(message.file, key.uid))
    if (!media) return failed('refused', NOT_UPLOADED)
    // Once it is there, another try needn't bring it again.
    take(key, [{ ...message, mediaUrl: media }])
  }
  const row = {
    id: message.id,
    [chat]: key.id,
    user_id: key.uid,
    content: message.content || null,
    media_url: media,
    reply_to_message_id: message.replyToId,
    ...(message.viewOnce && { view_once: true }),
    ...(key.kind === 'circle' && key.channelId && { channel_id: key.channelId }),
  }
  // An id stands for the words that it was made for, also where another phone has edited them since or taken them back. In
  // another channel they are another message, though the first ones may have arrived.
  const place = key.kind === 'circle' ? ['channel_id'] : []
  const stored = await addOnce(messages as TableName, row as never, {
    back: [...OWN_COLUMNS, ...place] as never[],
    isOurs: (stored: object) => place.every((column) => isSame(stored[column as never], row[column as never])),
    tells: place as never[],
  })
  if (stored.state !== 'ready') return stored
  const sent = messageOf(stored.value)
  // These words found an older message under their id, and got one of their own.
  if (sent.id !== message.id) drop(key, message.id)
  take(key, [sent])
  return stored
}

function upload({ kind, uri, name, type }: LocalFile, uid: string): Promise<string | null> {
  if (kind === 'photo') return uploadChatImage(uri, uid)
  return kind === 'voice' ? uploadChatAudio(uri, uid) : uploadChatFile(uri, uid, name ?? 'file', type)
}

/** Sends a photo, a recording or a file that didn't go out. */
export async function tryAgain(key: ThreadKey, id: string): Promise<Answer<unknown>> {
  const message = held(key, id)
  if (message?.sending !== 'failed') return failed('gone')
  const { content, replyToId, mediaUrl, viewOnce, file } = message
  return send(key, { id, content, replyToId, viewOnce, ...(mediaUrl && { mediaUrl }), ...(file && { file }) })
}

const UNSEND = 'chat_unsend'

/** Throws away what didn't go out. Others may have it all the same, so it is also taken back there, once there is a connection. */
export async function discard(key: ThreadKey, id: string): Promise<void> {
  const message = held(key, id)
  if (!message?.sending) return
  // Until it is taken back, it may still come with an answer.
  putOutOfSight(key, [id])
  drop(key, id)
  void forgetFile(message)
  await queueWrite(key.uid, UNSEND, id, { kind: key.kind }, { tells: 'never' })
  // An app that ends now would show it again as unsent.
  await keepUnsent(key, threadOf(key).held)
}

/** Takes back by its id what somebody threw away. Nothing under this id: it never arrived. */
export async function sendUnsending(
  uid: string,
  { key: id, data }: OutboxItem<{ kind: ChatKind }>,
): Promise<SenderAnswer> {
  const { messages } = TABLES[data.kind]
  const taken = await updateOne(
    messages,
    { id, user_id: uid } as never,
    { deleted_at: new Date().toISOString() } as never,
  )
  if (taken.state === 'ready' || taken.state === 'missing' || taken.why === 'gone') return { status: 'sent' }
  return { status: taken.why === 'offline' ? 'offline' : 'retry' }
}
