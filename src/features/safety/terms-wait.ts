import type { Answer } from '@/core/data/answer'
import { isTermsRefusal } from '@/core/data/pause-words'
import { termsAccepted } from './guidelines'

type Waiting = { run: () => unknown; forget?: () => unknown }

/** What waits on one screen for somebody to agree to the guidelines. `show` opens and closes them. */
export function makeTermsWait(show: (visible: boolean) => void) {
  let isAgreed = false
  let waiting: readonly Waiting[] = []
  let isLeft = false

  const put = (next: typeof waiting) => {
    const last = waiting
    waiting = next
    show(next.length > 0)
    return last
  }

  /**
   * Runs an action, after the guidelines where they aren't agreed to. Those that somebody hears of when they are forgotten all
   * wait, of others only the last one.
   */
  const behind = async (uid: string, run: () => unknown, forget?: () => unknown): Promise<void> => {
    const accepted = isAgreed || !uid || (await termsAccepted(uid))
    // What others wait for stays behind them, also where the server knows of the yes by now.
    if (!isAgreed && (accepted === false || waiting.length > 0)) {
      if (isLeft) forget?.()
      else put([...waiting.filter((one) => one.forget), { run, forget }])
      return
    }
    // When it can't be told, the server decides.
    if (uid && accepted) isAgreed = true
    await run()
  }

  return {
    behind,
    /**
     * Sends a write. Where it is refused for the guidelines, they are shown, and it is sent once more. Whoever doesn't agree
     * gets the refusal back, whose words say so.
     */
    async send<T>(uid: string, write: () => Promise<Answer<T>>): Promise<Answer<T>> {
      const answer = await write()
      if (answer.state !== 'failed' || !isTermsRefusal(answer)) return answer
      return new Promise((done) => {
        void behind(
          uid,
          () => {
            const sent = write()
            done(sent)
            return sent
          },
          () => done(answer),
        )
      })
    },
    /** One after another, or the second message could stand above the first. */
    async agreed() {
      isAgreed = true
      for (const { run } of put([])) await (async () => run())().catch(() => {})
    },
    closed() {
      for (const { forget } of put([])) forget?.()
    },
    /** The screen has gone: nobody can agree there any more, whatever is refused from then on. */
    leave() {
      isLeft = true
      for (const { forget } of waiting) forget?.()
      waiting = []
    },
  }
}
