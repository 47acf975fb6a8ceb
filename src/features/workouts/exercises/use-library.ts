import { useSyncExternalStore } from 'react'
import { currentLibrary, followLibrary } from './library'
import { loadLibrary } from './library-file'

function follow(listener: () => void) {
  loadLibrary()
  return followLibrary(listener)
}

/** The library as it stands: the catalogue's exercises at once, and all others as soon as they are there. */
export const useLibrary = () => useSyncExternalStore(follow, currentLibrary, currentLibrary)
