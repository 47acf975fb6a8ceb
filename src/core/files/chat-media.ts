import { type Answer, ask, failed, type Response } from '../data/answer'
import { backend } from '../data/backend'
import { fileStamp } from './kept-photos'
import { makeFileSigner } from './signed-files'

// Photos, voices and files of chats, and photos of thoughts and profiles. A row names one by its path in the bucket, by a
// public address or by a signed one.

const BUCKET = 'chat-media'
const LIFETIME_S = 3600
const bucket = () => backend.storage.from(BUCKET)

/** Gives a `PrivatePicture` the addresses of these files. */
export const chatMediaFiles = makeFileSigner(BUCKET)

let isPrivate: boolean | undefined

/** Whether the server keeps these files for members only. Without an answer they count as public, and it is asked again. */
export async function chatMediaPrivate(): Promise<boolean> {
  if (isPrivate !== undefined) return isPrivate
  const answer = await ask(backend.rpc('chat_media_private'))
  if (answer.state === 'ready') isPrivate = !!answer.value
  return isPrivate ?? false
}

const isWebAddress = (text: string) => /^https?:\/\//i.test(text)
const publicAddress = (value: string) => (isWebAddress(value) && isPrivate !== true ? value : null)

/** The path in the bucket that a value names; null for what is no file of a chat. */
export function chatMediaPath(value: string | null | undefined): string | null {
  if (!value || /^(file|content|data):/.test(value)) return null
  const [, named] = /\/object\/(?:public|sign)\/chat-media\/([^?]*)/.exec(value) ?? []
  if (named !== undefined) {
    try {
      return decodeURIComponent(named)
    } catch {
      return named
    }
  }
  return /^[0-9a-f-]{36}\/[^/]+$/i.test(value) ? value : null
}

/** After its row has gone: whoever has seen it still has its address. */
export async function removeChatMedia(value: string | null): Promise<void> {
  const path = chatMediaPath(value)
  if (!path) return
  chatMediaFiles.forget(path)
  await bucket()
    .remove([path])
    .catch(() => {})
}

/** What a row is to say of a file that was just uploaded. */
export async function toStoredChatMedia(address: string | null): Promise<string | null> {
  if (!address) return null
  return (await chatMediaPrivate()) ? (chatMediaPath(address) ?? address) : address
}

/** An address to show or open; a value that is no file of a chat stays as it is. A fresh one is kept nowhere. */
export async function signChatMedia(value: string | null, life = LIFETIME_S, fresh = false): Promise<string | null> {
  const path = chatMediaPath(value)
  if (!value || !path) return value || null
  const url = fresh || life !== LIFETIME_S ? await signOnce(path, life) : await chatMediaFiles.sign(path)
  if (url) return url
  await chatMediaPrivate()
  return publicAddress(value)
}

const signOnce = async (path: string, life: number) => {
  const { data } = await bucket()
    .createSignedUrl(path, life)
    .catch(() => ({ data: null }))
  return data?.signedUrl ?? null
}

/** For what is seen once: an address that holds the whole file, so that nothing of it lies on the phone's disk. */
export async function loadChatMedia(value: string | null): Promise<Answer<string>> {
  const path = chatMediaPath(value)
  if (!path) return failed('gone')
  const signing = bucket().createSignedUrl(path, 60)
  const signed = await ask(signing as unknown as Response<{ signedUrl: string }>)
  if (signed.state !== 'ready') return signed
  try {
    // The backend's client only takes texts.
    const answer = await fetch(signed.value.signedUrl, { cache: 'no-store' })
    if (!answer.ok) return failed('refused', answer.statusText)
    return { state: 'ready', value: await inWords(await answer.blob()) }
  } catch {
    return failed('offline')
  }
}

/** How many bytes a stored file has; 0 where the server doesn't say, null where it can't be had just now. */
export async function chatMediaSize(value: string): Promise<number | null> {
  const asking = new AbortController()
  try {
    const url = await signChatMedia(value)
    const answer = url ? await fetch(url, { signal: asking.signal }) : null
    return answer?.ok ? Number(answer.headers.get('content-length')) : null
  } catch {
    return null
  } finally {
    // Its beginning has told.
    asking.abort()
  }
}

const inWords = (file: Blob) =>
  new Promise<string>((done, fail) => {
    const reader = new FileReader()
    reader.onload = () => done(String(reader.result))
    reader.onerror = () => fail(reader.error)
    reader.readAsDataURL(file)
  })

/** Copies somebody else's file for a forwarded message, which then doesn't depend on theirs. Null: it can't be forwarded. */
export async function copyChatMediaForForward(value: string, uid: string): Promise<string | null> {
  const path = chatMediaPath(value)
  if (!path || path.startsWith(`${uid}/`)) return value
  const copy = `${uid}/fwd-${fileStamp()}-${path.split('/').pop() || 'file'}`
  const [{ error }, onlyMembers] = await Promise.all([
    bucket()
      .copy(path, copy)
      .catch((problem) => ({ error: problem })),
    chatMediaPrivate(),
  ])
  if (error) return onlyMembers ? null : value
  return onlyMembers ? copy : bucket().getPublicUrl(copy).data.publicUrl
}
