import { type ComponentProps, useContext } from 'react'
import { type GestureResponderEvent, Pressable as PlatformPressable } from 'react-native'
import { type Once, type Tap, useOwnTaps } from './double-taps'
import { FieldsShut } from './fields-shut'

/** What every control stands on. The browser has a twin, with what the browser's own one lacks. */
export function Pressable({ onPress, once, disabled, ...rest }: ComponentProps<typeof PlatformPressable> & Once) {
  const isShut = useContext(FieldsShut) !== false
  return <PlatformPressable {...rest} disabled={isShut || disabled} onPress={useOwnTaps(onPress, tapOf, rest, once)} />
}

/** A press by screen reader or keyboard has no place. The touch's own time counts, however late a busy app hears of it. */
function tapOf({ nativeEvent: { pageX, pageY, timestamp } }: GestureResponderEvent): Tap | null {
  return pageX === undefined ? null : { x: pageX, y: pageY, at: timestamp }
}
