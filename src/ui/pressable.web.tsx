import { type ComponentProps, type KeyboardEvent, useContext } from 'react'
import {
  type GestureResponderEvent,
  Pressable as PlatformPressable,
  type PressableStateCallbackType,
  View,
} from 'react-native'
import { type Once, type Tap, useOwnTaps } from './double-taps'
import { endOfHold } from './end-of-hold'
import { FieldsShut } from './fields-shut'
import { WithinPress } from './within-press'

type Props = ComponentProps<typeof PlatformPressable>

// One colour that stands out from both looks. What sets an outline of its own keeps that: `:where` gives way to every style.
// A text field shows its focus by its border and its caret.
const FOCUS = `
:where(:focus-visible) { outline: 2px solid #C8620F; outline-offset: 2px }
input:focus-visible, textarea:focus-visible, .touched :focus-visible { outline: none }
`

if (typeof document !== 'undefined') {
  const style = document.createElement('style')
  style.textContent = FOCUS
  document.head.append(style)
  // After typing with a phone's keyboard the browser would show a ring round whatever gets the focus back from a sheet.
  const { classList } = document.documentElement
  addEventListener('pointerdown', ({ pointerType }) => classList.toggle('touched', pointerType === 'touch'), true)
  addEventListener('keydown', ({ key }) => key === 'Tab' && classList.remove('touched'), true)
}

/** The keys that the browser's pressable leaves out, by role: it takes every link for one of the browser's own. */
const KEYS: Record<string, string> = { link: 'Enter', checkbox: ' ', radio: ' ', switch: ' ', tab: ' ' }

/** A press by keyboard or screen reader is a click that no finger or mouse has made. */
function tapOf({ nativeEvent }: GestureResponderEvent): Tap | null {
  const { detail, pageX, pageY, timeStamp } = nativeEvent as unknown as MouseEvent
  return detail ? { x: pageX, y: pageY, at: timeStamp } : null
}

/** A pressable that can be touched beyond its edge, and worked by keyboard whatever its role. */
export function Pressable({ hitSlop, children, once, ...rest }: Props & Once) {
  const { role, accessibilityRole, onPress, onLongPress } = rest
  const isShut = useContext(FieldsShut) !== false
  const disabled = isShut || rest.disabled
  const kind = role ?? accessibilityRole ?? ''
  const tap = useOwnTaps(onPress, tapOf, rest, once)

  const press = (event: KeyboardEvent) => {
    // A key pressed in a control inside this one is that control's.
    if (event.target !== event.currentTarget || disabled || KEYS[kind] !== event.key) return
    event.preventDefault()
    // A key that is held down is one press.
    if (!event.repeat) onPress?.(event as unknown as GestureResponderEvent)
  }

  const hold = (event: GestureResponderEvent) => {
    endOfHold()
    onLongPress?.(event)
  }

  const more = {
    ...(onLongPress && { onLongPress: hold }),
    onKeyDown: press as unknown as Props['onKeyDown'],
    // A button is "pressed" to a browser, where the phone calls it selected.
    ...(kind === 'button' &&
      rest['aria-selected'] != null && { 'aria-pressed': rest['aria-selected'], 'aria-selected': undefined }),
  }
  const content = (state: PressableStateCallbackType) => (
    <WithinPress value={rest.accessible !== false}>
      {!!hitSlop && !disabled && <HitArea slop={hitSlop} />}
      {typeof children === 'function' ? children(state) : children}
    </WithinPress>
  )
  return (
    <PlatformPressable {...rest} {...more} disabled={disabled} onPress={tap}>
      {content}
    </PlatformPressable>
  )
}

/** Lies behind a control and reaches beyond its edge. */
function HitArea({ slop }: { slop: NonNullable<Props['hitSlop']> }) {
  const {
    left = 0,
    right = 0,
    top = 0,
    bottom = 0,
  } = typeof slop === 'number' ? { left: slop, right: slop, top: slop, bottom: slop } : slop
  return <View style={{ position: 'absolute', left: -left, right: -right, top: -top, bottom: -bottom }} />
}
