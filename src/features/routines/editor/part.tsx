import type { ReactNode } from 'react'
import { StyleSheet } from 'react-native'
import { kicker, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { Gliding } from '@/ui/motion-kit'

/** A question of the form, under its name. */
export function Part({ label, children }: { label: string; children: ReactNode }) {
  return (
    <Gliding style={styles.part}>
      <Text role="heading" aria-level={3} style={kicker(useNotebook())}>
        {label}
      </Text>
      {children}
    </Gliding>
  )
}

const styles = StyleSheet.create({ part: { gap: 9 } })
