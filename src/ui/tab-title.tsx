import type { ReactNode } from 'react'
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { SidebarButton } from './sidebar-button'

type Props = { title: string; children?: ReactNode; style?: StyleProp<ViewStyle> }

/** The first line of a tab: the way to the menu, its name, and what one does there. */
export function TabTitle({ title, children, style }: Props) {
  const look = useNotebook()
  return (
    <View style={[styles.line, style]}>
      <SidebarButton />
      <Text
        role="heading"
        aria-level={1}
        numberOfLines={1}
        style={face(look, 'bold', 27, { flex: 1, letterSpacing: -0.6, lineHeight: 34 })}
      >
        {title}
      </Text>
      {children}
    </View>
  )
}

const styles = StyleSheet.create({ line: { flexDirection: 'row', alignItems: 'center', gap: 10 } })
