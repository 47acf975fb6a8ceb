import { keepCopy, readCopy } from '@/core/data/copies'
import { oneAtATime } from '@/core/data/one-at-a-time'

/**
 * The days on which somebody has said "not yet", or skipped the evening's question. The phone keeps them until they sign
 * out. It is no draft: nobody is to be told then that they have unsaved words.
 */
export type Asked = { moon: string[]; eid: string[]; skipped: string[] }

const NOTHING: Asked = { moon: [], eid: [], skipped: [] }
const inTurn = oneAtATime()
const nameOf = (hijriYear: number) => `ramadan:asked-${hijriYear}`

export async function loadAsked(uid: string, hijriYear: number): Promise<Asked> {
  return { ...NOTHING, ...(await readCopy<Partial<Asked>>(uid, nameOf(hijriYear)))?.value }
}

export const noteAsked = (uid: string, hijriYear: number, what: keyof Asked, date: string): Promise<void> =>
  inTurn(async () => {
    const asked = await loadAsked(uid, hijriYear)
    await keepCopy(uid, nameOf(hijriYear), { ...asked, [what]: [...new Set([...asked[what], date])] })
  })
