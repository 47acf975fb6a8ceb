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
  const put = (next: Held) => {
    held.write(key, next)
    setEntry(next)
  }
  return {
    ...entry,
    write: (text: string | null) => put({ text, id: text === null ? uuidv4() : entry.id }),
    /** After a save. Words that were typed meanwhile stay, as something new. */
    end: (sent: string) => {
      const { text } = held.read(key)
      put({ text: text === sent ? null : text, id: uuidv4() })
    },
  }
}
