import { useCallback, useEffect, useState, useSyncExternalStore } from 'react'
import { onAppState } from '@/platform/app-state'
import { useVisit } from '../use-visit'
import { openDraft } from './form-draft'

/**
 * What is typed into a form, kept on the phone until it is saved: within 400 ms of a change, and at once when the screen
 * or the app is left. The key holds the person's id, so that signing out finds it. `idFor()` is the
 * id for `addOnce`; after the save `drop()` ends the draft.
 *
 *   const draft = useDraft(`wendlow:todo:draft:add:${uid}`, { title: '' })
 *   const sent = draft.value
 *   const saved = await addOnce('todos', { id: draft.idFor(), ...sent }, { again: 'new', tells: ['title'] })
 *   if (saved.state === 'ready') await draft.drop(sent)
 */
export function useDraft<T extends object>(key: string, initial: T) {
  const [draft, setDraft] = useState(() => openDraft(key, initial))
  if (draft.key !== key) setDraft(openDraft(key, initial))
  const state = useSyncExternalStore(draft.subscribe, draft.state, draft.state)
  useKeeping(draft)

  return { ...state, change: draft.change, keep: draft.keep, idFor: draft.idFor, drop: draft.drop }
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
