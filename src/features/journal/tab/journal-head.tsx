import { StyleSheet, View } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { grouped } from '@/core/numbers'
import { Icon, type IconName } from '@/ui/icon'
import { CountUp } from '@/ui/motion/count-up'
import { PressableScale } from '@/ui/motion/press'
import { opening } from '@/ui/screen/open-path'
import { SidebarButton } from '@/ui/sidebar-button'

/** The journal's title, with the ways to look back on it. */
export function JournalTitle() {
  const look = useNotebook()
  return (
    <View style={styles.head}>
      <View style={styles.title}>
        <SidebarButton />
        <View style={styles.shrinks}>
          <Text
            role="heading"
            aria-level={1}
            numberOfLines={1}
            style={face(look, 'bold', 27, { letterSpacing: -0.6, lineHeight: 34, marginTop: 2 })}
          >
            Journal
          </Text>
          <Text numberOfLines={1} style={face(look, 'regular', 13.5, { lineHeight: 18, color: look.inkSoft })}>
            Your days, in order.
          </Text>
        </View>
      </View>
      <View style={styles.pills}>
        <PillLink label="Progress" icon="stats-chart-outline" path="/progress" />
        <PillLink label="Year" icon="grid-outline" path="/year" />
      </View>
    </View>
  )
}

function PillLink({ label, icon, path }: { label: string; icon: IconName; path: string }) {
  const look = useNotebook()
  const open = opening(path)
  if (!open) return null
  return (
    <PressableScale
      role="link"
      scaleTo={0.9}
      hitSlop={{ top: 5, bottom: 5 }}
      onPress={open}
      style={[styles.pill, { backgroundColor: look.sheet, borderColor: look.lineStrong }]}
    >
      <Icon name={icon} size={14} color={look.ink} />
      <Text style={face(look, 'semibold', 13, { lineHeight: 17 })}>{label}</Text>
    </PressableScale>
  )
}

export function JournalNumbers({ total, streak }: { total: number; streak: number }) {
  return (
    <View style={styles.numbers}>
      <StatChip icon="book-outline" value={total} label={total === 1 ? 'page' : 'pages'} />
      <StatChip icon="flame" amber value={streak} label={streak === 1 ? 'day in a row' : 'days in a row'} />
    </View>
  )
}

type StatProps = { icon: IconName; value: number; label: string; amber?: boolean }

function StatChip({ icon, value, label, amber = false }: StatProps) {
  const look = useNotebook()
  return (
    <View style={[styles.stat, look.shadow, { backgroundColor: look.sheet, borderColor: look.line }]}>
      <View style={[styles.badge, { backgroundColor: amber ? look.amber : look.raised }]}>
        <Icon name={icon} size={17} color={amber ? look.amberInk : look.ink} />
      </View>
      <View style={styles.words}>
        <CountUp value={value} format={grouped} style={face(look, 'bold', 20, { lineHeight: 24 })} />
        <Text style={face(look, 'regular', 12.5, { lineHeight: 16, color: look.inkSoft })}>{label}</Text>
      </View>
    </View>
  )
}

const styles = StyleSheet.create({
  // Where both don't fit side by side, the links stand below the title.
  head: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'flex-start',
    columnGap: 8,
    rowGap: 14,
    marginBottom: 16,
  },
  // The button stands where Today has it, and the title beside it.
  title: { flexGrow: 1, maxWidth: '100%', flexDirection: 'row', alignItems: 'flex-start', gap: 12 },
  shrinks: { flexShrink: 1 },
  pills: { flexDirection: 'row', gap: 8 },
  words: { flex: 1 },
  pill: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 5,
    paddingHorizontal: 10,
    paddingVertical: 9,
    borderWidth: 1,
    borderRadius: 999,
  },
  numbers: { flexDirection: 'row', gap: 10, marginBottom: 14 },
  stat: { flex: 1, flexDirection: 'row', alignItems: 'center', gap: 11, padding: 12, borderWidth: 1, borderRadius: 18 },
  badge: { width: 36, height: 36, borderRadius: 18, alignItems: 'center', justifyContent: 'center' },
})
