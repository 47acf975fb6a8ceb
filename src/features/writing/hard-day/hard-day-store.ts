import { backend, otherTable } from '@/core/data/backend'
import { type Failure, isMissing } from '@/core/data/missing'
import { store } from '@/platform/store'

const offerKey = (uid: string) => `wendlow:mind:hard-day-offer:${uid}`

/** The draft of what is written on a hard day: "out" for oneself, "unsent" to somebody. */
export const hardDayDraftKey = (uid: string, part: 'out' | 'unsent') => `wendlow:mind:hard-day:draft:${uid}:${part}`

/** The day on which the offer to write was last taken or declined. */
export const offerDoneOn = (uid: string): Promise<string | null> => store.get(offerKey(uid)).catch(() => null)

export async function markOfferDone(uid: string, day: string): Promise<void> {
  if (uid) await store.set(offerKey(uid), day).catch(() => {})
}

/** Asks until the answer is yes, and then never again in this run. Null: it couldn't be told. */
function readiness(ask: (uid: string) => PromiseLike<{ error: Failure }>) {
  let ready = false
  return async (uid = ''): Promise<boolean | null> => {
    if (ready) return true
    try {
      const { error } = await ask(uid)
      if (error) return isMissing(error) ? false : null
      ready = true
      return true
    } catch {
      return null
    }
  }
}

/** Whether the server keeps writing of hard days. */
export const writingFlagsReady = readiness((uid) =>
  otherTable('writing_pieces').select('id, hard_day, unsent, sealed').eq('user_id', uid).limit(1),
)

/** Whether the server delivers letters to oneself. */
// biome-ignore lint/suspicious/noExplicitAny: the letters bring this procedure with them
export const futureLettersReady = readiness(() => (backend as any).rpc('my_letters_to_self', {}))
