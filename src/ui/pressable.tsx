/** What every control stands on. The browser has a twin, with what the browser's own one lacks. */
export { Pressable } from 'react-native'
