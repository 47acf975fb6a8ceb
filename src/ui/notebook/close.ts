import { createContext, useContext } from 'react'

/** On a page of many features, cards and their rows stand closer together. */
export const Close = createContext(false)

export const useClose = (): boolean => useContext(Close)
