import type { ReactNode } from 'react'
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { Icon, type IconName } from '@/ui/icon'
import { PressableScale } from '@/ui/motion/press'
import { Card } from '@/ui/notebook-kit'
import { opening } from '@/ui/screen/open-path'
import { Soft } from '@/ui/screen-kit'

type Props = {
  icon: IconName
  title: string
  line: string
  href: string
  /** One of the ways that the page is there for. */
  main?: boolean
  /** Beside another: its words stand below the icon. */
  tile?: boolean
  style?: StyleProp<ViewStyle>
}

/** Leads to another screen; nothing where that isn't there. */
export function WayCard({ icon, title, line, href, main = false, tile = false, style }: Props) {
  const look = useNotebook()
  const open = opening(href)
  if (!open) return null
  const colors = main
    ? { backgroundColor: look.amberTint, borderColor: look.isNight ? look.lineStrong : look.amberTint }
    : { backgroundColor: look.page, borderColor: look.line }
  return (
    <PressableScale scaleTo={0.98} onPress={open} style={style}>
      <Card style={[styles.card, tile ? styles.tile : styles.row]}>
        <View style={[styles.icon, colors]}>
          <Icon name={icon} size={20} color={main ? look.amberText : look.inkSoft} />
        </View>
        <Words title={title}>
          <Soft size={13} text={line} />
        </Words>
        {!tile && <Icon name="chevron-forward" size={16} color={look.inkFaint} />}
      </Card>
    </PressableScale>
  )
}

function Words({ title, children }: { title: string; children: ReactNode }) {
  const look = useNotebook()
  return (
    <View style={styles.words}>
      <Text style={face(look, 'semibold', 15.5, { lineHeight: 21 })}>{title}</Text>
      {children}
    </View>
  )
}

const styles = StyleSheet.create({
  card: { marginBottom: 0, paddingVertical: 14 },
  row: { flexDirection: 'row', alignItems: 'center', gap: 12 },
  tile: { flexGrow: 1, gap: 10 },
  icon: { width: 40, height: 40, borderWidth: 1, borderRadius: 12, alignItems: 'center', justifyContent: 'center' },
  words: { flexShrink: 1, flexGrow: 1 },
})
