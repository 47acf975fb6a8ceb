import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { useFirstLook } from '@/core/data/first-look'

/** Cards that each load their own data: they show together, and until then what is `waiting`. */
export function Together({ waiting, children }: { waiting: ReactNode; children: ReactNode }) {
  const waits = useFirstLook()
  return (
    <>
      {waits && waiting}
      <Unseen when={waits}>{children}</Unseen>
    </>
  )
}

/** Takes no room yet, but is there and loads. */
export const Unseen = ({ when, children }: { when: boolean; children: ReactNode }) => (
  <View aria-hidden={when} style={when && styles.unseen}>
    {children}
  </View>
)

const styles = StyleSheet.create({ unseen: { height: 0, overflow: 'hidden', opacity: 0 } })
