import { type ComponentProps, useState } from 'react'
import { Modal, StyleSheet, View } from 'react-native'
import { WindowStands } from '@/platform/first-focus'
import { OutOfForm } from '@/ui/fields-shut'

export type OverWindowProps = ComponentProps<typeof Modal> & {
  /** Another page has come over the screen that this belongs to. */
  away: boolean
}

/** Android gives a new window the focus once it has drawn it: on a slow phone that takes a moment. */
const FOCUSED_AFTER_MS = 250

/**
 * The phone's window for what lies over a screen, such as a sheet. While another page lies over that screen it hides, with
 * all that is typed in it.
 */
export function OverWindow({ away, children, visible = true, ...rest }: OverWindowProps) {
  const [stands, setStands] = useState(false)
  if (stands && !visible) setStands(false)
  return (
    <Modal
      transparent
      statusBarTranslucent
      navigationBarTranslucent
      // Android ends the window with its screen, and opens it again only when something of it changes. This changes nothing.
      supportedOrientations={away ? ['portrait'] : ['portrait', 'landscape']}
      visible={visible}
      onShow={() => void setTimeout(setStands, FOCUSED_AFTER_MS, true)}
      {...rest}
    >
      <WindowStands.Provider value={stands}>
        <View style={[styles.fill, away && styles.hidden]}>
          <OutOfForm>{children}</OutOfForm>
        </View>
      </WindowStands.Provider>
    </Modal>
  )
}

const styles = StyleSheet.create({ fill: { flex: 1 }, hidden: { opacity: 0, pointerEvents: 'none' } })
