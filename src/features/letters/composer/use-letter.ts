import { useSyncExternalStore } from 'react'
import type { OpenLetter } from './open-letter'

type Source<T> = Pick<OpenLetter, 'subscribe' | 'kept'> & { letter: () => T }

/** A part of the letter that is being written, for whoever draws just that. It must be a plain value. */
export function usePart<T, K extends keyof T>(source: Source<T>, part: K): T[K] {
  const read = () => source.letter()[part]
  return useSyncExternalStore(source.subscribe, read, read)
}

/** How the last try to keep it on the phone ended. */
export const useKept = (source: Pick<OpenLetter, 'subscribe' | 'kept'>) =>
  useSyncExternalStore(source.subscribe, source.kept, source.kept)
