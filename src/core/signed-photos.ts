import { backend } from './backend'

/**
 * Addresses of the diary's photos. Their bucket is private, so each address is signed by the server for an hour, many at
 * a time, and kept for the one who is signed in.
 */
const LIFETIME_S = 3600
const KEPT_MS = 3_300_000
const AT_ONCE = 50
const GATHER_MS = 16

const bucket = () => backend.storage.from('journal-media')
const isWebAddress = (text: string) => /^https?:\/\//i.test(text)

const signed = new Map<string, { url: string; until: number }>()
/** Counts the changes of person: an answer that was asked for somebody before is dropped. */
let changes = 0
let person: string | null | undefined

backend.auth.onAuthStateChange((_event, session) => {
  const now = session?.user.id ?? null
  if (person !== undefined && now !== person) {
    signed.clear()
    changes += 1
  }
  person = now
})

/** The path inside the bucket that a stored reference names: a bare path, or a whole address. */
export function journalPath(raw: string): string {
  const [, path] = isWebAddress(raw) ? (/\/journal-media\/([^?]*)/.exec(raw) ?? []) : []
  if (path === undefined) return raw.replace(/^journal-media\//, '')
  try {
    return decodeURIComponent(path)
  } catch {
    return path
  }
}

export const publicUrl = (raw: string): string => (isWebAddress(raw) ? raw : bucket().getPublicUrl(raw).data.publicUrl)

export async function signJournalPhotos(raws: string[]): Promise<Map<string, string>> {
  const asked = changes
  const now = Date.now()
  const found = new Map<string, string>()
  const missing = new Set<string>()
  for (const raw of raws) {
    const path = journalPath(raw)
    const known = signed.get(path)
    if (known && known.until > now) found.set(raw, known.url)
    else if (!isWebAddress(path)) missing.add(path)
  }

  const paths = [...missing]
  const slices = Array.from({ length: Math.ceil(paths.length / AT_ONCE) }, (_, n) =>
    paths.slice(n * AT_ONCE, (n + 1) * AT_ONCE),
  )
  await Promise.all(
    slices.map(async (slice) => {
      const { data } = await bucket()
        .createSignedUrls(slice, LIFETIME_S)
        .catch(() => ({ data: null }))
      if (asked !== changes) return
      for (const { path, signedUrl } of data ?? []) {
        if (path && signedUrl) signed.set(path, { url: signedUrl, until: now + KEPT_MS })
      }
    }),
  )

  for (const raw of raws) {
    const path = journalPath(raw)
    if (!found.has(raw)) found.set(raw, signed.get(path)?.url ?? publicUrl(path))
  }
  return found
}

let waiting: { raw: string; tell: (url: string | null) => void }[] = []

/** One photo's address. Views that ask at about the same time share a request. */
export function signJournalPhoto(raw: string): Promise<string | null> {
  return new Promise((tell) => {
    if (waiting.length === 0) setTimeout(signWaiting, GATHER_MS)
    waiting.push({ raw, tell })
  })
}

async function signWaiting() {
  const batch = waiting
  waiting = []
  const urls = await signJournalPhotos(batch.map(({ raw }) => raw)).catch(() => new Map<string, string>())
  for (const { raw, tell } of batch) tell(urls.get(raw) ?? null)
}

/** Before a photo that didn't load is tried again. */
export const forgetSignedPhoto = (raw: string) => void signed.delete(journalPath(raw))

export async function removeJournalFiles(raws: string[]): Promise<void> {
  const paths = [...new Set(raws.map(journalPath))].filter((path) => !isWebAddress(path))
  if (paths.length === 0) return
  for (const path of paths) signed.delete(path)
  await bucket()
    .remove(paths)
    .catch(() => {})
}
