import {
  type ComponentRef,
  createContext,
  type Ref,
  useContext,
  useEffect,
  useImperativeHandle,
  useRef,
  useState,
} from 'react'
import type { TextInput } from 'react-native'

type Field = ComponentRef<typeof TextInput>

/** Whether the window over a screen, in which a field lies, stands by now; null on the screen itself. */
export const WindowStands = createContext<boolean | null>(null)

/**
 * A phone gives the caret to a field with `autoFocus`, also while it comes in. But it opens no keyboard for a window that
 * doesn't stand yet: there the field asks for both once it does.
 */
export function useFirstFocus(ref: Ref<Field> | undefined, wanted = false): { ref: Ref<Field>; autoFocus: boolean } {
  const stands = useContext(WindowStands)
  const field = useRef<Field>(null)
  const [isFirst] = useState(wanted)
  const asks = isFirst && stands === true
  useImperativeHandle(ref, () => field.current as Field, [])
  useEffect(() => {
    if (!asks) return
    // Android 8 gives a window's first field the caret by itself, and no keyboard comes for a field that has it already.
    field.current?.blur()
    field.current?.focus()
  }, [asks])
  return { ref: field, autoFocus: isFirst && stands === null }
}
