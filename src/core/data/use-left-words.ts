import { useEffect, useEffectEvent } from 'react'
import { readDraft } from './drafts'

/** Tells where a form's draft was left unsaved, such as that of the day before: the app may have been closed over night. */
export function useLeftWords(key: string, tell: (draft: unknown) => void) {
  const found = useEffectEvent(tell)
  useEffect(() => {
    let isOpen = true
    void readDraft(key).then((draft) => draft !== null && isOpen && found(draft))
    return () => {
      isOpen = false
    }
  }, [key])
}
