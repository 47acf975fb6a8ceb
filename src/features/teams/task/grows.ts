import type { TextStyle } from 'react-native'

/** A browser's field grows with its text only when it is told to. */
export const grows = { fieldSizing: 'content' } as TextStyle
