import { Platform, type TextStyle } from 'react-native'

/** The phone's own face with serifs, for all that isn't noted in passing. */
export const serifFace: TextStyle = {
  fontFamily: Platform.select({ ios: 'Georgia', web: 'Georgia, serif', default: 'serif' }),
}

export const serifTitle: TextStyle = { ...serifFace, fontWeight: 'bold' }
