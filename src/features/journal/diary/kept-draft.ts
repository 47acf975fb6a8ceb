import { clearDraft, readDraft, writeDraft } from '@/core/data/drafts'
import { store } from '@/platform/store'
import { tabName } from '@/platform/tabs'
import { type DiaryDraft, diaryDraftKey } from '../page-store'

const listeners = new Set<() => void>()
const tell = () => {
  for (const listener of listeners) listener()
}

/** A page is kept as its screen closes, when the one below is in view already. */
export function onDraftKept(listener: () => void): () => void {
  listeners.add(listener)
  return () => void listeners.delete(listener)
}

export type KeptDraft = ReturnType<typeof keptDraftOf>

/**
 * A page's unsaved words on the phone, for the one who edits it. Another tab of a browser keeps its own beside them: no
 * draft is ever replaced or cleared by somebody who hasn't read it.
 */
export function keptDraftOf(userId: string, date: string) {
  const base = diaryDraftKey(userId, date)
  let own = base
  /** Another tab's, whose words went on this page: it goes once they are kept here. */
  let taken: string | null = null
  /** When each draft was written that was read or kept here. */
  const known = new Set<string>()
  const isKnown = ({ at }: DiaryDraft) => known.has(at)

  async function dropTaken() {
    const key = taken
    taken = null
    if (key) await clearDraft(key, isKnown)
  }

  return {
    async read(): Promise<DiaryDraft | null> {
      const tab = await tabName()
      own = tab ? `${base}:${tab}` : base
      taken = null
      const others = (await store.keys(base).catch(() => [])).filter((key) => key !== own)
      for (const key of [own, ...others]) {
        const draft = await readDraft<DiaryDraft>(key)
        if (!draft) continue
        if (key !== own) taken = key
        known.add(draft.at)
        return draft
      }
      return null
    },

    /** False: the phone couldn't. */
    async write(draft: DiaryDraft): Promise<boolean> {
      known.add(draft.at)
      const done = await writeDraft(own, draft)
      if (done) await dropTaken()
      tell()
      return done
    },

    /** Whether something of this page isn't saved. */
    isThere: async () => taken !== null || (await readDraft(own)) !== null,

    async forget() {
      await clearDraft(own, isKnown)
      await dropTaken()
      tell()
    },
  }
}

/** The days with a page that is kept on this phone alone, the newest first. */
export async function unsavedDays(userId: string): Promise<string[]> {
  if (!userId) return []
  const prefix = diaryDraftKey(userId, '')
  const keys = await store.keys(prefix).catch(() => [])
  const days = keys.map((key) => key.slice(prefix.length).slice(0, 10))
  return [...new Set(days)].sort().reverse()
}
