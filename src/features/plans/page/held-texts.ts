import { createContext, useContext, useState } from 'react'
import { uuidv4 } from '@/core/ids'

type Held = { text: string | null; id: string }

/** What is typed into the rows of a list that takes them apart as soon as they are out of view. */
export function makeHeldTexts() {
  const held = new Map<string, Held>()
  return {
    read: (key: string): Held => held.get(key) ?? { text: null, id: uuidv4() },
    write: (key: string, entry: Held) => void (entry.text === null ? held.delete(key) : held.set(key, entry)),
  }
}

export const HeldTexts = createContext(makeHeldTexts())

/** The text is null until somebody begins it. `id` is for the row that it makes, and a new one once it has ended. */
export function useHeldText(key: string) {
  const held = useContext(HeldTexts)
  const [entry, setEntry] = useState(() => held.read(key))
  const write = (text: string | null) => {
    const next = { text, id: text === null ? uuidv4() : entry.id }
    held.write(key, next)
    setEntry(next)
  }
  return { ...entry, write }
}
