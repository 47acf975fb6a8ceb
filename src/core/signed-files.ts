import { backend } from './backend'

const LIFETIME_S = 3600
/** Five minutes less, so that an address handed out still works for a while. */
const KEPT_MS = 3_300_000
const GATHER_MS = 16

export type FileSigner = {
  /** A file's address, or null when none could be had. Views that ask at about the same time share a request. */
  sign: (path: string) => Promise<string | null>
  /** Before a file that didn't load is tried again. */
  forget: (path: string) => void
}

/** Addresses of a private bucket's files: signed by the server for an hour and kept for the one who is signed in. */
export function makeFileSigner(bucket: string): FileSigner {
  const signed = new Map<string, { url: string; until: number }>()
  let person: string | null = null
  let waiting: { path: string; tell: (url: string | null) => void }[] = []

  backend.auth.onAuthStateChange((_event, session) => {
    const now = session?.user.id ?? null
    if (now !== person) signed.clear()
    person = now
  })

  async function signWaiting() {
    const batch = waiting
    waiting = []
    const asker = person
    const paths = [...new Set(batch.map(({ path }) => path))]
    const now = Date.now()
    const { data } = await backend.storage
      .from(bucket)
      .createSignedUrls(paths, LIFETIME_S)
      .catch(() => ({ data: null }))
    // Nobody gets an address that was signed for somebody else.
    if (asker === person) {
      for (const { path, signedUrl } of data ?? []) {
        if (path && signedUrl) signed.set(path, { url: signedUrl, until: now + KEPT_MS })
      }
    }
    for (const { path, tell } of batch) tell((data && signed.get(path)?.url) ?? null)
  }

  return {
    sign(path) {
      const known = signed.get(path)
      if (known && known.until > Date.now()) return Promise.resolve(known.url)
      return new Promise((tell) => {
        if (waiting.length === 0) setTimeout(signWaiting, GATHER_MS)
        waiting.push({ path, tell })
      })
    },
    forget: (path) => void signed.delete(path),
  }
}
