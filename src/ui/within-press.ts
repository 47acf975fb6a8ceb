import { createContext, useContext } from 'react'

export const WithinPress = createContext(false)

/** Within something pressed, which a screen reader reads as a whole: what is `accessible` there is a stop of its own. */
export const useWithinPress = () => useContext(WithinPress)
