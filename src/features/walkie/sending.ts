import { ask, type Failed, failed } from '@/core/data/answer'
import { anyTable, backend } from '@/core/data/backend'
import { saysOffline } from '@/core/data/copies'
import { failureWords } from '@/core/data/failure-words'
import { type OutboxItem, type OutboxSender, queueWrite, type SenderAnswer } from '@/core/data/outbox'
import { isTermsRefusal, parseRestriction } from '@/core/data/pause-words'
import { addOnce } from '@/core/data/writes'
import { forgetKeptPhoto, keepRecording } from '@/core/files/kept-photos'
import { uuidv4 } from '@/core/ids'
import { keptSession } from '@/core/session/kept-session'
import { fileExists, readBytes } from '@/platform/files'
import { warn } from '@/ui/haptics'
import { toast } from '@/ui/motion/toast'
import { PLACES, pathOf, type WalkiePlace } from './walkie-rules'

/** What the outbox calls them. */
export const WALKIE_NOTE = 'walkie_note'

export type WaitingNote = {
  place: WalkiePlace
  uri: string
  durationMs: number
  /** Its file is there already, and only the note itself is missing. */
  isUploaded?: boolean
  /** It waits until its sender agrees to the guidelines. */
  needsTerms?: boolean
  /** The server wants none of it, and its file couldn't be removed yet. */
  isRefused?: boolean
}

/**
 * How the first try went; "under way" where that takes long. Whatever waits is tried again by itself, whichever screen is open.
 */
export type Said = 'sent' | 'under way' | 'waiting' | 'needs terms' | { refused: string }

export const TERMS = 'Saved. It goes once you agree to the community guidelines.'
const NOT_SENT = "Couldn't send that note."
/** Nobody is kept from the next words by a slow line. */
const PATIENCE_MS = 3000

/** The server removes files whose note doesn't come. */
const SURE_MS = 7 * 86_400_000

/** The chats whose panel is open: it asks for the agreement by itself. */
export const openPanels = new Set<string>()

const watchers = new Map<string, (said: Said) => void>()

/** Keeps a recording on the phone and sends it, after those that were said before it. */
export async function sayNote(
  uid: string,
  place: WalkiePlace,
  uri: string,
  durationMs: number,
  id = uuidv4(),
): Promise<Said> {
  const note: WaitingNote = { place, uri: await keepRecording(uid, uri), durationMs }
  const said = new Promise<Said>((done) => {
    watchers.set(id, done)
    setTimeout(() => done('under way'), PATIENCE_MS)
  })
  const isKept = await queueWrite(uid, WALKIE_NOTE, id, note)
  // A full disk: this is its only chance.
  const only = isKept ? null : await sendNote(uid, { key: id, data: note } as OutboxItem<WaitingNote>)
  const how = await said
  watchers.delete(id)
  if (!only || only.status === 'sent') return how
  void forgetKeptPhoto(note.uri)
  return { refused: NOT_SENT }
}

/** Sends one that waited. Tried again after a lost answer, it is one note. */
export const sendNote: OutboxSender = async (uid, { key: id, data, queuedAt }: OutboxItem<WaitingNote>) => {
  const path = pathOf(data.place, uid, id)
  if (data.isRefused) return (await removeFile(uid, path)) ? { status: 'sent' } : { status: 'retry' }

  const isThere = data.isUploaded && !(Date.now() - Date.parse(queuedAt) > SURE_MS)
  if (isThere && (await isRemoved(path))) {
    tell(id, 'sent')
    void forgetKeptPhoto(data.uri)
    return { status: 'sent' }
  }
  const uploaded = isThere ? 'there' : await upload(path, data.uri)
  // The phone lets go of its file once it is sent. It may have ended, or its person left, before it kept that.
  if (uploaded !== 'there' && uploaded.why === 'gone' && (await isSaid(id, data.place))) return { status: 'sent' }
  const answer = uploaded === 'there' ? await add(uid, id, path, data) : uploaded
  if (answer.state === 'ready') {
    tell(id, 'sent')
    void forgetKeptPhoto(data.uri)
    return { status: 'sent' }
  }
  if (answer.state === 'failed' && isFinal(answer) && (await isSignedIn(uid))) {
    refuse(id, answer, data.place)
    void forgetKeptPhoto(data.uri)
    const isGone = uploaded !== 'there' || (await removeFile(uid, path))
    return isGone ? { status: 'sent' } : { status: 'partly', data: { ...data, isRefused: true } }
  }
  if (uploaded !== 'there') return later(id, uploaded)
  const needsTerms = answer.state === 'failed' && isTermsRefusal(answer)
  if (needsTerms && !data.needsTerms && !watchers.has(id) && !openPanels.has(data.place.id)) toast.show({ text: TERMS })
  tell(id, needsTerms ? 'needs terms' : 'waiting')
  return { status: 'partly', data: { ...data, isUploaded: true, needsTerms } }
}

function later(id: string, { why }: Failed): SenderAnswer {
  tell(id, 'waiting')
  return { status: why === 'offline' ? 'offline' : 'retry' }
}

function add(uid: string, id: string, path: string, { place, durationMs }: WaitingNote) {
  const { table, column } = PLACES[place.kind]
  const row = { id, [column]: place.id, sender_id: uid, duration_ms: Math.round(durationMs), path }
  return addOnce(table, row as never, { tells: [] })
}

async function isSaid(id: string, { kind }: WalkiePlace): Promise<boolean> {
  const found = await ask(anyTable(PLACES[kind].table).select('id').eq('id', id).maybeSingle())
  return found.state === 'ready' && found.value !== null
}

/**
 * Whether a note that had arrived without an answer was removed since, here or on another phone: sent once more, everybody would
 * hear it again. Its file is listed until it is gone.
 */
async function isRemoved(path: string): Promise<boolean> {
  const listed = await ask(backend.from('walkie_purge').select('path').eq('path', path).maybeSingle())
  if (listed.state !== 'ready' || listed.value) return listed.state === 'ready'
  const { error } = await bucket().createSignedUrl(path, 60)
  return /not.?found/i.test(error?.message ?? '')
}

const tell = (id: string, said: Said) => watchers.get(id)?.(said)

/** Whoever has left the panel hears of it, too. */
function refuse(id: string, answer: Failed, { kind }: WalkiePlace) {
  const closed = `You can't send walkie notes in this ${kind === 'dm' ? 'chat' : 'circle'}.`
  const words = failureWords(answer, { '42501': closed, 'dm:blocked': closed, gone: NOT_SENT, otherwise: NOT_SENT })
  if (watchers.has(id)) return tell(id, { refused: words })
  warn()
  toast.show({ text: words })
}

/** Everything else may pass: a session that has to be renewed, a feature that is switched off for a while. */
const FINAL = ['42501', '23514', '23503', 'dm:blocked']

const isFinal = (answer: Failed): boolean =>
  answer.why === 'gone' ||
  FINAL.includes(answer.code) ||
  answer.message.includes('dm:blocked') ||
  parseRestriction(answer) !== null

/**
 * Whether the server still knows this person here. Of a session that was ended elsewhere, or by signing out meanwhile, it says
 * the same as of somebody who may not speak.
 */
async function isSignedIn(uid: string): Promise<boolean> {
  const kept = await keptSession().catch(() => null)
  if (kept?.user.id !== uid) return false
  return (await ask(backend.from('walkie_purge').select('path').limit(1))).state === 'ready'
}

/** Uploads a note's file. It is there also when an earlier try had brought it. */
async function upload(path: string, uri: string): Promise<'there' | Failed> {
  let bytes: Uint8Array<ArrayBuffer>
  try {
    bytes = await readBytes(uri)
  } catch {
    return failed((await fileExists(uri).catch(() => true)) ? 'refused' : 'gone')
  }
  try {
    const { error } = await bucket().upload(path, bytes, { contentType: 'audio/mp4', upsert: false })
    return error ? uploadProblem(error) : 'there'
  } catch (problem) {
    return uploadProblem(problem as Error)
  }
}

const bucket = () => backend.storage.from('walkie-notes')

function uploadProblem(error: Error & { statusCode?: string; status?: number }): 'there' | Failed {
  const { message } = error
  const status = String(error.statusCode ?? error.status ?? '')
  if (status === '409' || /exists|duplicate/i.test(message)) return 'there'
  if (saysOffline(message)) return failed('offline', message)
  // Of a session that has ended, the server says the same as of somebody who may not.
  if (status === '401' || /jwt|token|claim|session/i.test(message)) return failed('refused', message)
  if (status === '403' || /row-level security/i.test(message)) return failed('refused', message, '42501')
  const isWrong = ['400', '413', '415'].includes(status) || /too large|mime/i.test(message)
  return failed('refused', message, isWrong ? '23514' : '')
}

/** Whether nothing is left to remove: an earlier try may have done it, and nobody heard. */
async function removeFile(uid: string, path: string): Promise<boolean> {
  const { data } = await bucket()
    .remove([path])
    .catch(() => ({ data: null }))
  return data !== null && (data.some(({ name }) => name === path) || (await isSignedIn(uid)))
}
