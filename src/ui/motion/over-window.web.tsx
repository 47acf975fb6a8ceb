import { type ComponentRef, useLayoutEffect, useRef } from 'react'
import { Modal, StyleSheet, View } from 'react-native'
import { OutOfForm } from '@/ui/fields-shut'
import type { OverWindowProps } from './over-window'

/** The browser's window holds the focus fast, also while it can't be seen. */
const letFocusOut = (event: FocusEvent) => event.stopPropagation()

/** As on the phone, where the window goes with its screen by itself. */
export function OverWindow({ away, children, ...rest }: OverWindowProps) {
  const inside = useRef<ComponentRef<typeof View>>(null)
  useLayoutEffect(() => {
    const element = inside.current as unknown as HTMLElement | null
    const frame = element?.closest<HTMLElement>('body > div')
    if (!away || !frame) return
    frame.style.display = 'none'
    window.addEventListener('focus', letFocusOut, true)
    return () => {
      frame.style.display = ''
      window.removeEventListener('focus', letFocusOut, true)
    }
  }, [away])
  return (
    <Modal transparent {...rest}>
      <View ref={inside} style={styles.fill}>
        <OutOfForm>{children}</OutOfForm>
      </View>
    </Modal>
  )
}

const styles = StyleSheet.create({ fill: { flex: 1 } })
