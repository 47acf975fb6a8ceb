import { createContext } from 'react'

/**
 * True around a form whose words are on their way: nothing can be typed or chosen in it then. A word or chip that was changed
 * in that moment would be lost, or left over as a second entry.
 */
export const FieldsShut = createContext(false)
