import { readDraft, writeDraft } from '@/core/data/drafts'
import { oneAtATime } from '@/core/data/one-at-a-time'

/** The days on which somebody has said "not yet", or skipped the evening's question. The phone keeps them. */
export type Asked = { moon: string[]; eid: string[]; skipped: string[] }

const NOTHING: Asked = { moon: [], eid: [], skipped: [] }
const inTurn = oneAtATime()
const keyOf = (uid: string, hijriYear: number) => `wendlow:faith:draft:asked:${uid}:${hijriYear}`

export async function loadAsked(uid: string, hijriYear: number): Promise<Asked> {
  return { ...NOTHING, ...(await readDraft<Partial<Asked>>(keyOf(uid, hijriYear))) }
}

export const noteAsked = (uid: string, hijriYear: number, what: keyof Asked, date: string): Promise<boolean> =>
  inTurn(async () => {
    const asked = await loadAsked(uid, hijriYear)
    return writeDraft(keyOf(uid, hijriYear), { ...asked, [what]: [...new Set([...asked[what], date])] })
  })
