import { createContext, useContext, useState } from 'react'

/** Which tasks are being changed: the list takes its rows apart as soon as they are out of view. */
export function makeOpenEditors() {
  const open = new Set<string>()
  return {
    has: (key: string) => open.has(key),
    set: (key: string, isOpen: boolean) => void (isOpen ? open.add(key) : open.delete(key)),
  }
}

export const OpenEditors = createContext(makeOpenEditors())

export function useOpenEditor(key: string): [isOpen: boolean, set: (isOpen: boolean) => void] {
  const editors = useContext(OpenEditors)
  const [isOpen, setOpen] = useState(() => editors.has(key))
  const set = (next: boolean) => {
    editors.set(key, next)
    setOpen(next)
  }
  return [isOpen, set]
}
