import type { KeyboardEvent } from 'react'
import {
  type GestureResponderEvent,
  Pressable as PlatformPressable,
  type PressableStateCallbackType,
  View,
} from 'react-native'
import type { Props, Reach } from './pressable'

// One colour that stands out from both looks. A text field shows its focus by its border and its caret.
const FOCUS = `
:focus-visible { outline: 2px solid #C8620F; outline-offset: 2px }
input:focus-visible, textarea:focus-visible { outline: none }
`

if (typeof document !== 'undefined') {
  const style = document.createElement('style')
  style.textContent = FOCUS
  document.head.append(style)
}

/** The keys that the browser's pressable leaves out, by role: it takes a link for one of the browser's own. */
const KEYS: Record<string, string> = { link: 'Enter', checkbox: ' ', radio: ' ', switch: ' ' }

/** The phone's pressable in the browser, with what the browser's own one lacks. */
export function Pressable({ reach = 0, children, ...rest }: Props) {
  const { role, onPress, disabled } = rest

  const press = (event: KeyboardEvent) => {
    // A key pressed in a control inside this one is that control's.
    if (event.target !== event.currentTarget || disabled || !role || KEYS[role] !== event.key) return
    event.preventDefault()
    onPress?.(event as unknown as GestureResponderEvent)
  }

  const more = {
    onKeyDown: press as unknown as Props['onKeyDown'],
    ...(role === 'button' && rest['aria-selected'] != null && { 'aria-pressed': rest['aria-selected'] }),
  }
  const content = (state: PressableStateCallbackType) => (
    <>
      {reach !== 0 && !disabled && <HitArea reach={reach} />}
      {typeof children === 'function' ? children(state) : children}
    </>
  )
  return (
    <PlatformPressable {...rest} {...more}>
      {content}
    </PlatformPressable>
  )
}

/** Lies behind a control and reaches beyond its edge, where touches count too. */
function HitArea({ reach }: { reach: Reach }) {
  const { x, y } = typeof reach === 'number' ? { x: reach, y: reach } : reach
  return <View style={{ position: 'absolute', left: -x, right: -x, top: -y, bottom: -y }} />
}
