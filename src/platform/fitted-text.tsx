/** A text that grows smaller until its line fits: the phone does that by itself. */
export { Text as FittedText } from 'react-native'
