import { type StyleProp, type TextStyle, useWindowDimensions } from 'react-native'

/** How much larger than usual somebody has set their texts. */
export const useFontScale = (): number => useWindowDimensions().fontScale

/** The phone enlarges texts by itself. */
export const enlarged = (style: StyleProp<TextStyle>, _most?: number | null): StyleProp<TextStyle> => style
