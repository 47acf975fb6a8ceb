import type { ReactNode } from 'react'
import { StyleSheet } from 'react-native'
import { kicker, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { Gliding } from '@/ui/motion-kit'

/** One question of the form, with its label. */
export function Part({ label, children }: { label: string; children: ReactNode }) {
  const look = useNotebook()
  return (
    <Gliding style={styles.part}>
      <Text role="heading" aria-level={3} style={kicker(look)}>
        {label}
      </Text>
      {children}
    </Gliding>
  )
}

const styles = StyleSheet.create({ part: { gap: 9 } })
