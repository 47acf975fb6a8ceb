import { useNavigation } from 'expo-router'
import { useCallback, useInsertionEffect, useRef, useState } from 'react'
import type { Answer } from '@/core/data/answer'
import type { OwnWords } from '@/core/data/failure-words'
import { useVisit } from '@/core/use-visit'
import { success, tap, warn } from '../haptics'
import { type OlderOutcome, problemOf } from './problem-of'

type Options = {
  /** What to say when the write fails, by what went wrong where that matters. */
  failed?: OwnWords
  /** A press that takes something back is lighter than one that gets something done. */
  feel?: 'success' | 'tap' | 'none'
  /** What belongs to the write wherever the person is by now: its draft goes, its change shows. */
  after?: () => unknown
  /** Closes the sheet on which it was pressed. Closed meanwhile by hand, another one may be open by now. */
  close?: () => unknown
  /** Opens a page or a sheet. Whoever has left the screen meanwhile isn't fetched away from where they are. */
  open?: () => unknown
  /** The screen has done its work: goes back, or gives its place to another. Left meanwhile, it does so when it comes back. */
  leave?: () => unknown
}

/**
 * What presses on a screen or card write, one at a time: further presses do nothing until the answer is there.
 *
 *   const action = useAction()
 *   <QuietButton label="Leave" disabled={action.busy !== null}
 *     onPress={() => action.run('leave', () => leaveTeam(id), { leave: goBack })} />
 *   <ErrorLine text={action.error} />
 *
 * A list whose rows are ticked one right after another takes one at a time `perKey`, and asks `isBusy` and
 * `errorOf` for each row.
 */
export function useAction({ perKey = false } = {}) {
  const screen = useNavigation()
  const running = useRef<readonly string[]>([])
  const leaving = useRef<(() => unknown) | null>(null)
  const isDrawn = useRef(false)
  // Other effects end also while another page lies over this one.
  useInsertionEffect(() => {
    isDrawn.current = true
    return () => {
      isDrawn.current = false
    }
  }, [])
  const [keys, setKeys] = useState<readonly string[]>([])
  const [problems, setProblems] = useState<Record<string, string | null>>({})
  const [errorAt, setErrorAt] = useState<string | null>(null)

  useVisit(
    useCallback(() => {
      const leave = leaving.current
      leaving.current = null
      leave?.()
    }, []),
  )

  /** Answers whether the write was done. */
  const run = async (
    key: string,
    write: () => Promise<Answer<unknown> | OlderOutcome> | Answer<unknown> | OlderOutcome,
    options: Options = {},
  ): Promise<boolean> => {
    if (perKey ? running.current.includes(key) : running.current.length > 0) return false
    const put = (next: readonly string[]) => {
      running.current = next
      setKeys(next)
    }
    put([...running.current, key])
    setProblems((all) => ({ ...all, [key]: null }))
    setErrorAt(null)
    const { failed, feel = 'success', after, close, open, leave } = options
    const text = await (async () => problemOf(await write(), failed))().catch(() => problemOf(false, failed))
    if (text === null) {
      if (feel === 'success') success()
      if (feel === 'tap') tap()
      await (async () => after?.())().catch(() => {})
      if (isDrawn.current) close?.()
      if (!screen.isFocused()) leaving.current = leave ?? null
      else await (async () => (leave ?? open)?.())().catch(() => {})
    } else {
      warn()
      setProblems((all) => ({ ...all, [key]: text }))
      setErrorAt(key)
    }
    put(running.current.filter((one) => one !== key))
    return text === null
  }

  return {
    /** The key of the write that is under way; of several, the last one. */
    busy: keys.at(-1) ?? null,
    isBusy: (key: string) => keys.includes(key),
    error: errorAt === null ? null : (problems[errorAt] ?? null),
    /** The key of the write that failed. */
    errorAt,
    /** Why a row's own last write failed: it stands there while others are pressed. */
    errorOf: (key: string) => problems[key] ?? null,
    run,
    /** Shows a problem that was found before anything was sent; null takes the error away. */
    say: (text: string | null, key = '') => {
      setProblems((all) => (text === null ? {} : { ...all, [key]: text }))
      setErrorAt(text === null ? null : key)
    },
  }
}

export type Action = ReturnType<typeof useAction>
