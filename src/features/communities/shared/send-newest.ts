import { type Answer, failed } from '@/core/data/answer'
import type { openDraft } from '@/core/data/form-draft'
import { uuidOf } from '@/core/ids'

/** What was sent so far: which row of the draft, and a print of its words. */
export type Tried = { tried?: { row: number; words: string } }

export type Way<T, Row> = {
  /** Sends the words under this id, with `addOnce`. */
  send: (id: string, words: T) => Promise<Answer<Row>>
  /** Takes back what an earlier try has stored; "gone" when there is nothing. */
  withdraw: (id: string) => Promise<Answer<unknown>>
}

export const printOf = (words: object): string => uuidOf(JSON.stringify(words))

type Draft<T> = Pick<ReturnType<typeof openDraft<T & Tried>>, 'change' | 'keep' | 'idFor'>

/**
 * Sends a draft's words. Where they, or the name, have changed since a try without an answer, that row is withdrawn first:
 * nobody finds the same words twice, once "as a member" and once with a name. Answers also what was sent, for `drop`.
 */
export async function sendNewest<T extends object, Row>(
  draft: Draft<T>,
  value: T & Tried,
  { send, withdraw }: Way<T, Row>,
): Promise<{ answer: Answer<Row>; sent: T & Tried }> {
  const { tried, ...words } = value
  const print = printOf(words)
  let row = tried?.row ?? 0
  let hasNewer = false
  if (tried && tried.words !== print) {
    const before = JSON.stringify(draft.change({}))
    const back = await withdraw(draft.idFor(`row ${row}`))
    hasNewer = JSON.stringify(draft.change({})) !== before
    const isBack = back.state === 'ready' || (back.state === 'failed' && back.why === 'gone')
    if (!isBack) return { answer: back.state === 'failed' ? back : failed('refused'), sent: value }
    row += 1
  }
  const kept = draft.change({ tried: { row, words: print } } as Partial<T & Tried>)
  await draft.keep()
  // What was typed while the first row was being withdrawn isn't sent with this one, and stays.
  return { answer: await send(draft.idFor(`row ${row}`), words as unknown as T), sent: hasNewer ? value : kept }
}
