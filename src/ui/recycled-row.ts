import { createContext } from 'react'

/**
 * The id of the row that a recycling list draws with these views just now; null outside of such lists. Their rows change
 * places all the time, so nothing glides there, and a button is another one as soon as it stands in another row.
 */
export const RecycledRow = createContext<string | null>(null)
