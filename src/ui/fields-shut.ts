import { createContext } from 'react'

/**
 * True around a form whose words are on their way: nothing can be typed into its fields then. A word corrected in that moment
 * would be left over as a second entry.
 */
export const FieldsShut = createContext(false)
