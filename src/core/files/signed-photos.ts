import { backend } from '../data/backend'
import { makeFileSigner } from './signed-files'

// The diary's photos stand in a private bucket. A page names them by their path there, or by a whole address.

const BUCKET = 'journal-media'
const bucket = () => backend.storage.from(BUCKET)
const signer = makeFileSigner(BUCKET)

const isWebAddress = (text: string) => /^https?:\/\//i.test(text)

/** The path inside the bucket that a stored reference names; an address of somewhere else stays as it is. */
export function journalPath(raw: string): string {
  const [, path] = isWebAddress(raw) ? (/\/journal-media\/([^?]*)/.exec(raw) ?? []) : []
  if (path === undefined) return raw.replace(/^journal-media\//, '')
  try {
    return decodeURIComponent(path)
  } catch {
    return path
  }
}

/** Profile photos stand in a bucket of their own, which is open to everybody and named with their path. */
export function publicUrl(raw: string): string {
  if (isWebAddress(raw)) return raw
  const [, avatar] = /^avatars\/(.+)/.exec(raw) ?? []
  return backend.storage.from(avatar ? 'avatars' : BUCKET).getPublicUrl(avatar ?? raw).data.publicUrl
}

export async function signJournalPhotos(raws: string[]): Promise<Map<string, string>> {
  const urls = await signer.signAll(raws.map(journalPath).filter((path) => !isWebAddress(path)))
  return new Map(raws.map((raw) => [raw, urls.get(journalPath(raw)) ?? publicUrl(journalPath(raw))]))
}

/** One photo's address. Views that ask at about the same time share a request. */
export async function signJournalPhoto(raw: string): Promise<string> {
  const path = journalPath(raw)
  return (!isWebAddress(path) && (await signer.sign(path))) || publicUrl(path)
}

/** Before a photo that didn't load is tried again. */
export const forgetSignedPhoto = (raw: string) => signer.forget(journalPath(raw))

export async function removeJournalFiles(raws: string[]): Promise<void> {
  const paths = [...new Set(raws.map(journalPath))].filter((path) => !isWebAddress(path))
  if (paths.length === 0) return
  for (const path of paths) signer.forget(path)
  await bucket()
    .remove(paths)
    .catch(() => {})
}
