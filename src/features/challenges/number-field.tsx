import type { ComponentProps } from 'react'
import { StyleSheet, View } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { SectionLabel, TextBox } from '@/ui/screen-kit'

type Props = ComponentProps<typeof TextBox> & { label: string; unit: string }

/** A number with its unit beside it. */
export function NumberField({ label, unit, ...input }: Props) {
  const look = useNotebook()
  return (
    <>
      <SectionLabel text={label} />
      <View style={styles.row}>
        <TextBox aria-label={label} {...input} style={styles.box} />
        <Text style={face(look, 'medium', 15, { ...styles.unit, color: look.inkSoft, lineHeight: 20 })}>{unit}</Text>
      </View>
    </>
  )
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: 10, marginBottom: 12 },
  box: { width: 130 },
  unit: { flexShrink: 1 },
})
