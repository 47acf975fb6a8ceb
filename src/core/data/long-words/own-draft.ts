import { store } from '@/platform/store'
import { tabName } from '@/platform/tabs'
import { clearDraft, readDraft, writeDraft } from '../drafts'

const listeners = new Set<() => void>()
/** Also for whoever knows that what is kept counts as unsaved only now. */
export const tellKept = () => {
  for (const listener of listeners) listener()
}

/** Words are kept as their screen closes, when the one below is in view already. */
export function onDraftKept(listener: () => void): () => void {
  listeners.add(listener)
  return () => void listeners.delete(listener)
}

/**
 * Unsaved words on the phone, for the one who edits them. Another tab of a browser keeps its own beside them: no draft is ever
 * replaced or cleared by somebody who hasn't read it. `at` is when it was written.
 */
export function ownDraft<D extends { at?: string }>(base: string) {
  /** Another tab's, whose words went on here: it goes once they are kept here. */
  let taken: string | null = null
  /** When each draft was written that was read or kept here. */
  const known = new Set<string | undefined>()
  const isKnown = ({ at }: D) => known.has(at)

  const own = async () => {
    const tab = await tabName()
    return tab ? `${base}:${tab}` : base
  }
  async function dropTaken() {
    const key = taken
    taken = null
    if (key) await clearDraft(key, isKnown)
  }

  return {
    async read(): Promise<D | null> {
      const mine = await own()
      taken = null
      const others = (await store.keys(base).catch(() => [])).filter((key) => key !== mine && isPlaceOf(base, key))
      for (const key of [mine, ...others]) {
        const draft = await readDraft<D>(key)
        if (!draft || typeof draft !== 'object') continue
        if (key !== mine) taken = key
        known.add(draft.at)
        return draft
      }
      return null
    },

    async keep(draft: D) {
      known.add(draft.at)
      const done = await writeDraft(await own(), draft)
      if (done) await dropTaken()
      tellKept()
      return done ? ('saved' as const) : ('failed' as const)
    },

    /** Whether something isn't saved. */
    isThere: async () => taken !== null || (await readDraft(await own())) !== null,

    async forget() {
      await clearDraft(await own(), isKnown)
      await dropTaken()
      tellKept()
    },
  }
}

/** Also a longer key may begin like this one. */
const isPlaceOf = (base: string, key: string) => key === base || key.startsWith(`${base}:`)

/** What the drafts under a key are about, each once: a day, a piece. */
export async function draftsUnder(start: string): Promise<string[]> {
  const keys = await store.keys(start).catch(() => [])
  return [...new Set(keys.map((key) => key.slice(start.length).split(':')[0] ?? ''))]
}
