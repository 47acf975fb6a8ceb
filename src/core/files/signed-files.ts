import { backend } from '../data/backend'

const LIFETIME_S = 3600
/** Five minutes less, so that an address handed out still works for a while. */
const KEPT_MS = 3_300_000
const AT_ONCE = 50
const GATHER_MS = 16

/**
 * Addresses of a private bucket's files: signed by the server for an hour, many at a time, and kept for the one who is
 * signed in.
 */
export function makeFileSigner(bucket: string) {
  const signed = new Map<string, { url: string; until: number }>()
  let person: string | null | undefined
  /** Counts the changes of person: an answer that was asked for somebody before is dropped. */
  let changes = 0
  let waiting: { path: string; tell: (url: string | null) => void }[] = []

  backend.auth.onAuthStateChange((_event, session) => {
    const now = session?.user.id ?? null
    if (person !== undefined && now !== person) {
      signed.clear()
      changes += 1
    }
    person = now
  })

  const isKnown = (path: string) => (signed.get(path)?.until ?? 0) > Date.now()

  async function ask(paths: string[]): Promise<void> {
    const asked = changes
    const until = Date.now() + KEPT_MS
    const { data } = await backend.storage
      .from(bucket)
      .createSignedUrls(paths, LIFETIME_S)
      .catch(() => ({ data: null }))
    if (asked !== changes) return
    for (const { path, signedUrl } of data ?? []) {
      if (path && signedUrl) signed.set(path, { url: signedUrl, until })
    }
  }

  /** The addresses of many files; one that can't be had is missing. */
  async function signAll(paths: string[]): Promise<Map<string, string>> {
    const missing = [...new Set(paths)].filter((path) => !isKnown(path))
    const slices = Array.from({ length: Math.ceil(missing.length / AT_ONCE) }, (_, n) =>
      missing.slice(n * AT_ONCE, (n + 1) * AT_ONCE),
    )
    await Promise.all(slices.map(ask))
    const urls = new Map<string, string>()
    for (const path of paths) {
      const url = signed.get(path)?.url
      if (url) urls.set(path, url)
    }
    return urls
  }

  async function signWaiting() {
    const batch = waiting
    waiting = []
    const urls = await signAll(batch.map(({ path }) => path))
    for (const { path, tell } of batch) tell(urls.get(path) ?? null)
  }

  return {
    signAll,

    /** A file's address, or null when none could be had. Views that ask at about the same time share a request. */
    sign(path: string): Promise<string | null> {
      if (isKnown(path)) return Promise.resolve(signed.get(path)?.url ?? null)
      return new Promise((tell) => {
        if (waiting.length === 0) setTimeout(signWaiting, GATHER_MS)
        waiting.push({ path, tell })
      })
    },

    /** Before a file that didn't load is tried again. */
    forget: (path: string) => void signed.delete(path),
  }
}
