import type { ComponentProps } from 'react'
import { Modal, StyleSheet, View } from 'react-native'
import { OutOfForm } from '@/ui/fields-shut'

export type OverWindowProps = ComponentProps<typeof Modal> & {
  /** Another page has come over the screen that this belongs to. */
  away: boolean
}

/**
 * The phone's window for what lies over a screen, such as a sheet. While another page lies over that screen it hides, with
 * all that is typed in it.
 */
export const OverWindow = ({ away, children, ...rest }: OverWindowProps) => (
  <Modal
    transparent
    statusBarTranslucent
    navigationBarTranslucent
    // Android ends the window with its screen, and opens it again only when something of it changes. This changes nothing.
    supportedOrientations={away ? ['portrait'] : ['portrait', 'landscape']}
    {...rest}
  >
    <View style={[styles.fill, away && styles.hidden]}>
      <OutOfForm>{children}</OutOfForm>
    </View>
  </Modal>
)

const styles = StyleSheet.create({ fill: { flex: 1 }, hidden: { opacity: 0, pointerEvents: 'none' } })
