import { type ComponentProps, type ReactNode, useContext } from 'react'
import { type GestureResponderEvent, Pressable as PlatformPressable } from 'react-native'
import { type Once, type Tap, useOwnTaps } from './double-taps'
import { FieldsShut } from './fields-shut'
import { WithinPress } from './within-press'

/** What every control stands on. The browser has a twin, with what the browser's own one lacks. */
export function Pressable(props: ComponentProps<typeof PlatformPressable> & Once) {
  const { onPress, once, disabled, children, ...rest } = props
  const isShut = useContext(FieldsShut) !== false
  const tap = useOwnTaps(onPress, tapOf, rest, once)
  const within = (content: ReactNode) => <WithinPress value={rest.accessible !== false}>{content}</WithinPress>
  return (
    <PlatformPressable {...rest} disabled={isShut || disabled} onPress={tap}>
      {typeof children === 'function' ? (state) => within(children(state)) : within(children)}
    </PlatformPressable>
  )
}

/** A press by screen reader or keyboard has no place. The touch's own time counts, however late a busy app hears of it. */
function tapOf({ nativeEvent: { pageX, pageY, timestamp } }: GestureResponderEvent): Tap | null {
  return pageX === undefined ? null : { x: pageX, y: pageY, at: timestamp }
}
