import { useRef, useState } from 'react'
import { success, tap, warn } from '../haptics'

/** How a write ended, in any way in which stores say it. A text is the sentence of its failure. */
type Outcome = null | boolean | string | { ok: boolean; message?: string } | { state: string }

type Options = {
  /** What to say when the write fails without a sentence of its own. */
  failed?: string
  /** A press that takes something back is lighter than one that gets something done. */
  feel?: 'success' | 'tap' | 'none'
  /** Closes, goes on or loads again, before the next press counts. */
  after?: () => unknown
}

const NOT_SAVED = 'Not saved. Check your connection and try again.'

function problemOf(outcome: Outcome, otherwise: string): string | null {
  if (typeof outcome === 'string') return outcome
  if (outcome === false) return otherwise
  if (typeof outcome !== 'object' || outcome === null) return null
  if ('ok' in outcome) return outcome.ok ? null : (outcome.message ?? otherwise)
  return outcome.state === 'ready' ? null : otherwise
}

/**
 * What presses on a screen or card write, one at a time: further presses do nothing until the answer is there.
 *
 *   const action = useAction()
 *   <QuietButton label="Leave" disabled={action.busy !== null}
 *     onPress={() => action.run('leave', () => leaveTeam(id), { after: goBack })} />
 *   <ErrorLine text={action.error} />
 */
export function useAction() {
  const running = useRef(false)
  const [busy, setBusy] = useState<string | null>(null)
  const [problem, setProblem] = useState<{ key: string; text: string } | null>(null)

  /** Answers whether the write was done. */
  const run = async (key: string, write: () => Promise<Outcome> | Outcome, options: Options = {}): Promise<boolean> => {
    if (running.current) return false
    running.current = true
    setBusy(key)
    setProblem(null)
    const { failed = NOT_SAVED, feel = 'success', after } = options
    const text = await (async () => problemOf(await write(), failed))().catch(() => failed)
    if (text === null) {
      if (feel === 'success') success()
      if (feel === 'tap') tap()
      await (async () => after?.())().catch(() => {})
    } else {
      warn()
      setProblem({ key, text })
    }
    running.current = false
    setBusy(null)
    return text === null
  }

  return {
    /** The key of the write that is under way. */
    busy,
    error: problem?.text ?? null,
    /** The key of the write that failed, where each row shows its own error. */
    errorAt: problem?.key ?? null,
    run,
    /** Shows a problem that was found before anything was sent; null takes the error away. */
    say: (text: string | null, key = '') => setProblem(text === null ? null : { key, text }),
  }
}

export type Action = ReturnType<typeof useAction>
