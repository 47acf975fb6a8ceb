import { useNavigation } from 'expo-router'
import { useEffect, useEffectEvent, useInsertionEffect, useRef, useState, useSyncExternalStore } from 'react'
import type { Answer } from '@/core/data/answer'
import type { OwnWords } from '@/core/data/failure-words'
import { beforeLeaving, endingWith, nextIsRead } from '@/core/data/pages'
import { hold, useHeld } from '@/core/data/use-held'
import { useVisit } from '@/core/use-visit'
import { fieldInUse } from '@/platform/keyboard'
import { success, tap, warn } from '../haptics'
import { toast } from '../motion/toast'
import { type OlderOutcome, problemOf } from './problem-of'

type Options = {
  /** What to say when the write fails, by what went wrong where that matters. */
  failed?: OwnWords
  /** A press that takes something back is lighter than one that gets something done. */
  feel?: 'success' | 'tap' | 'none'
  /** What belongs to the write wherever the person is by now: its draft goes, its change shows. */
  after?: () => unknown
  /**
   * Closes the sheet on which it was pressed, if that is still open: closed by hand meanwhile, another one may be by now. The sheet
   * is at work until the page shows what was stored, unless `after` says how it does. So is a form beside its list, which closes
   * nothing here.
   */
  close?: () => unknown
  /**
   * Opens a page or a sheet. Whoever has left the screen meanwhile, closed the sheet on which they pressed, or begun to write in a
   * field, isn't fetched away from there.
   */
  open?: () => unknown
  /**
   * The screen has done its work: goes back, once the page below shows what was stored, or gives its place to another. Left
   * meanwhile, it does so when it comes back.
   */
  leave?: () => unknown
}

type State = {
  keys: readonly string[]
  problems: Readonly<Record<string, string | null>>
  errorAt: string | null
}

type Screen = { isFocused: () => boolean }

/** What is under way and what failed, apart from the screens that show it. */
function openWork() {
  let state: State = { keys: [], problems: {}, errorAt: null }
  const listeners = new Set<() => void>()
  const shown = new Set<{ screen: Screen }>()
  /** Lets go of a failure that nobody was there to see. */
  let unseen: (() => void) | undefined
  let isNews = false
  let leaving: (() => unknown) | null = null
  return {
    state: () => state,
    put(next: Partial<State>) {
      state = { ...state, ...next }
      for (const listener of listeners) listener()
    },
    subscribe(listener: () => void) {
      listeners.add(listener)
      return () => void listeners.delete(listener)
    },
    isShown: () => shown.size > 0,
    isInView: () => [...shown].some(({ screen }) => screen.isFocused()),
    others: new Map<number, () => unknown>(),
    /** Until what it gives is called. */
    show(screen: Screen) {
      const one = { screen }
      shown.add(one)
      isNews = unseen !== undefined
      unseen?.()
      unseen = undefined
      return () => void shown.delete(one)
    },
    /** Its sheet was opened anew: what it said at the last opening was read then. */
    beginAnew() {
      if (!isNews && state.keys.length === 0 && state.errorAt !== null) this.put({ problems: {}, errorAt: null })
    },
    keepFor: (letGo: () => void) => {
      unseen = letGo
    },
    /** What its screen does when it comes into view again. */
    leaveLater: (leave: (() => unknown) | null) => {
      leaving = leave
    },
    leave() {
      const leave = leaving
      leaving = null
      leave?.()
    },
  }
}
let works = 0

type Where = {
  perKey?: boolean
  /** The key of the draft or changes that it saves. */
  form?: string
  /** Whether its sheet is open, where it is used outside of that. */
  shown?: boolean
  /** Closes the form where it was opened anew while it saved: what the press itself closes went with its screen. */
  close?: () => unknown
}

/**
 * What presses on a screen or card write, one at a time: further presses do nothing until the answer is there.
 *
 *   const action = useAction()
 *   <QuietButton label="Leave" disabled={action.busy !== null}
 *     onPress={() => action.run('leave', () => leaveTeam(id), { leave: goBack })} />
 *   <ErrorLine text={action.error} />
 *
 * A form gives the key of its draft or changes: whoever leaves while it saves and comes back finds it at work, with its fields
 * shut, and reads there what failed. What fails while nobody looks, a note says as well.
 *
 *   const action = useAction({ form: key, shown: visible })
 *
 * A list whose rows are ticked one right after another takes one at a time `perKey`, and asks `isBusy` and
 * `errorOf` for each row.
 */
export function useAction({ perKey = false, form, shown = true, close: closeAnew }: Where = {}) {
  const screen = useNavigation()
  const [own] = useState(() => {
    works += 1
    return works
  })
  const name = `work ${form ?? own}`
  const work = useHeld(name, openWork)
  const { keys, problems, errorAt } = useSyncExternalStore(work.subscribe, work.state, work.state)
  // Other effects end also while another page lies over this one.
  useInsertionEffect(() => (shown ? work.show(screen) : undefined), [work, shown, screen])
  const isThere = useRef(false)
  useInsertionEffect(() => {
    isThere.current = true
    return () => {
      isThere.current = false
    }
  }, [])
  const was = useRef(shown)
  useEffect(() => {
    if (shown && !was.current) work.beginAnew()
    was.current = shown
  }, [work, shown])

  const closeHere = useEffectEvent(() => closeAnew?.())
  useEffect(() => {
    work.others.set(own, () => closeHere())
    return () => void work.others.delete(own)
  }, [work, own])
  useVisit(work.leave)

  /** Answers whether the write was done. */
  const run = async (
    key: string,
    write: () => Promise<Answer<unknown> | OlderOutcome> | Answer<unknown> | OlderOutcome,
    options: Options = {},
  ): Promise<boolean> => {
    const running = work.state().keys
    if (perKey ? running.includes(key) : running.length > 0) return false
    const letGo = hold(name, work)
    work.put({ keys: [...running, key], problems: { ...work.state().problems, [key]: null }, errorAt: null })
    const { failed, feel = 'success', after, close, open, leave } = options
    const field = fieldInUse()
    const tell = toast.later()
    // What comes `after` shows it by itself.
    const end = leave ? 'leave' : close && !after ? 'close' : null
    const send = () => (leave ? beforeLeaving(write) : write())
    const text = await (async () => problemOf(await endingWith(end, send), failed))().catch(() =>
      problemOf(false, failed),
    )
    if (text === null) {
      if (feel === 'success') success()
      if (feel === 'tap') tap()
      const now = fieldInUse()
      const mayOpen = work.isShown() && (now === null || now === field)
      if (end) await nextIsRead(end)
      await (async () => after?.())().catch(() => {})
      if (work.isShown()) close?.()
      for (const [one, closeOther] of work.others) if (one !== own) closeOther()
      // The same form may be open on another page by now. In a browser, another page may have the place of one that was left.
      if (!(isThere.current && screen.isFocused()) && !work.isInView()) work.leaveLater(leave ?? null)
      else await (async () => (leave ?? (mayOpen ? open : null))?.())().catch(() => {})
      // What `after` shows stands on the page that was left: whoever came back would take it for lost, and press again.
      if (!(isThere.current && screen.isFocused()) && work.isInView()) await nextIsRead('close')
    } else {
      warn()
      work.put({ problems: { ...work.state().problems, [key]: text }, errorAt: key })
      if (!work.isInView()) tell({ text })
    }
    work.put({ keys: work.state().keys.filter((one) => one !== key) })
    if (text !== null && form && !work.isShown()) work.keepFor(letGo)
    else letGo()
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
    say: (text: string | null, key = '') =>
      work.put({
        problems: text === null ? {} : { ...work.state().problems, [key]: text },
        errorAt: text === null ? null : key,
      }),
  }
}

export type Action = ReturnType<typeof useAction>
