import { useCallback, useEffect, useEffectEvent, useSyncExternalStore } from 'react'
import { onAppState } from '@/platform/app-state'
import { useVisit } from '../use-visit'
import { type Arrived, type Makes, openDraft } from './form-draft'
import { keptUntilRead } from './pages'
import { heldWhile, useHeld } from './use-held'

/** `change` is for what the next words begin with. */
type OnArrived<T> = (arrived: Arrived<T>, change: (part: Partial<T>) => unknown) => void

/**
 * What is typed into a form for something new, kept on the phone until it is saved: within 400 ms of a change, and at once when
 * the screen or the app is left. The key holds the person's id, so that signing out finds it. `makes` names the table of its
 * row: opened again after a save without an answer, the form looks there, and is empty if the words have arrived.
 *
 *   const action = useAction({ form: key })
 *   const draft = useDraft(key, { title: '' }, 'todos', () => action.say(null))
 *   const add = () => action.run('add', () => draft.save(({ title }, id) => addOnce('todos', { id, title })))
 *   <TextBox value={draft.value.title} editable={!draft.saving} onChangeText={(title) => draft.change({ title })} />
 *
 * A form beside the list of what it adds is emptied as soon as the list brings its row, and `onArrived` takes away what it said
 * of the failure. Where a save closes the form or leads on, it does the same for what `isAwaited`: somebody would fill in the empty
 * form once more. One on a page of its own says null: nothing is emptied under one's eyes. One on a sheet over its list says
 * whether that is open: other words correct what was sent until it is closed, and then the form looks for its row.
 * `isWithdrawn` goes with the `withdraw` of `addOnce`.
 *
 * A line that stays open for the next entry asks `press()` before it saves: true where the last one is on its way, and then this
 * one goes by itself.
 */
export function useDraft<T extends object>(
  key: string,
  initial: T,
  ...[makes, onArrived = null, isWithdrawn]:
    | []
    | [makes: Makes | undefined, onArrived: OnArrived<T> | boolean | null, isWithdrawn?: boolean]
) {
  const draft = useHeld(key, () => openDraft(key, initial, makes, isWithdrawn, undefined, false))
  const state = useSyncExternalStore(draft.subscribe, draft.state, draft.state)
  const start = useEffectEvent((opened: typeof draft) => opened.startFrom(initial))
  useEffect(() => start(draft), [draft])
  useKeeping(draft)
  // A closed sheet lies over nothing any more.
  const isClosed = onArrived === false
  const looks = typeof onArrived === 'function' || isClosed
  const arrived = useEffectEvent((row: Arrived<T>) => typeof onArrived === 'function' && onArrived(row, draft.change))
  useEffect(
    () => (looks ? draft.whenArrived(isClosed ? null : (row) => arrived(row)) : undefined),
    [draft, looks, isClosed],
  )
  useCover(draft, onArrived === true)

  const { change, keep, idFor, drop, press, forget, cover } = draft
  const save: typeof draft.save = (write) => {
    const send = keptUntilRead(write)
    return heldWhile(key, draft, () => draft.save(send))
  }
  return { ...state, change, keep, idFor, drop, save, press, forget, cover }
}

/** For a form on a sheet over its list that also hears, while it is open, that its row has arrived. */
export function useCover({ cover }: { cover: () => () => Promise<unknown> }, isOpen: boolean) {
  useEffect(() => {
    const uncover = isOpen ? cover() : null
    return () => void uncover?.()
  }, [cover, isOpen])
}

/** Reads what the phone keeps of a form, and stores its newest words when the screen or the app is left. */
export function useKeeping(draft: { open: () => Promise<void>; keep: () => Promise<void> }) {
  useEffect(() => {
    void draft.open()
    const stop = onAppState((now) => now === 'background' && void draft.keep())
    return () => {
      stop()
      void draft.keep()
    }
  }, [draft])
  useVisit(useCallback(() => () => void draft.keep(), [draft]))
}
