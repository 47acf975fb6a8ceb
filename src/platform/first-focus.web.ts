import { type ComponentRef, type Ref, useEffect, useImperativeHandle, useRef, useState } from 'react'
import type { TextInput } from 'react-native'

type Field = ComponentRef<typeof TextInput>

/** An entrance hides a field for some frames, and a page that is still loading hides all of it. */
const PATIENCE_MS = 2000
const WRITTEN_IN = 'input, textarea'

/**
 * A browser gives no caret to what is still hidden: a field with `autoFocus` then asks for it until it has come in, unless the
 * person writes elsewhere by now.
 */
export function useFirstFocus(ref: Ref<Field> | undefined, wanted = false): { ref: Ref<Field>; autoFocus: boolean } {
  const field = useRef<Field>(null)
  const [isFirst] = useState(wanted)
  useImperativeHandle(ref, () => field.current as Field, [])
  useEffect(() => {
    const input = field.current as unknown as HTMLElement | null
    if (!isFirst || !input) return
    const before = document.activeElement
    const until = performance.now() + PATIENCE_MS
    let frame = 0
    const ask = () => {
      const now = document.activeElement
      if (now === input || (now !== before && now?.matches(WRITTEN_IN))) return
      input.focus()
      if (performance.now() < until) frame = requestAnimationFrame(ask)
    }
    ask()
    return () => cancelAnimationFrame(frame)
  }, [isFirst])
  return { ref: field, autoFocus: wanted }
}
