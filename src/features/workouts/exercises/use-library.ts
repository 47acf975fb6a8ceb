import { useSyncExternalStore } from 'react'
import { currentLibrary, followLibrary } from './library'

/** The library as it stands, and again when it has grown. */
export const useLibrary = () => useSyncExternalStore(followLibrary, currentLibrary, currentLibrary)
