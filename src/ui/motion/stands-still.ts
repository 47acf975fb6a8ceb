import { createContext } from 'react'

/** Rows of a recycling list change places all the time: there nothing glides. */
export const StandsStill = createContext(false)
