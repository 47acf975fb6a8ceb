/*
 * Draws a row of equally wide tabs and slides a marker under the active one. It keeps no choice of
 * its own: a press reports the section's id, and the marker moves once the parent passes that id
 * back as active. The marker's place is worked out from the measured width of the bar and the
 * order of the tabs.
 */
import { useEffect, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import Animated, { useAnimatedStyle, useSharedValue, withTiming } from 'react-native-reanimated'
import { useNotebook } from '@/core/look/notebook'
import { useT } from '@/core/look/texts'
import { Icon, type IconName } from '@/ui/icon'
import { DUR, EASE, timing } from '@/ui/motion/tokens'
import { Pressable } from '@/ui/pressable'

/**
 * The ids are the section names that panel-items gives its lines, and also end the keys of the
 * labels. The order must follow that of the sections, or the marker would run against the
 * scrolling.
 */
const PANEL_TABS: { id: string; icon: IconName }[] = [
  { id: 'recent', icon: 'time-outline' },
  { id: '0', icon: 'happy-outline' },
  { id: '1', icon: 'hand-left-outline' },
  { id: '2', icon: 'leaf-outline' },
  { id: '3', icon: 'cafe-outline' },
  { id: '4', icon: 'car-outline' },
  { id: '5', icon: 'football-outline' },
  { id: '6', icon: 'bulb-outline' },
  { id: '7', icon: 'heart-outline' },
  { id: '8', icon: 'flag-outline' },
]
const MARKER = 18

/** One tab for each section, and a marker under the one in view. */
export function PanelTabs({ active, onChoose }: { active: string; onChoose: (id: string) => void }) {
  const look = useNotebook()
  const tr = useT()
  return (
    <View role="tablist" style={[styles.bar, { borderColor: look.line }]}>
      {PANEL_TABS.map(({ id, icon }) => (
        <Pressable
          key={id}
          role="tab"
          aria-selected={id === active}
          aria-label={tr(`emoji.sec.${id}`)}
          hitSlop={{ top: 6, bottom: 6 }}
          onPress={() => onChoose(id)}
          style={styles.tab}
        >
          <Icon name={icon} size={18} color={id === active ? look.ink : look.inkFaint} />
        </Pressable>
      ))}
      <Marker active={active} />
    </View>
  )
}

function Marker({ active }: { active: string }) {
  const look = useNotebook()
  // Stays 0 until the first layout, and the marker isn't drawn before then.
  const [width, setWidth] = useState(0)
  const left = useSharedValue(0)
  const tab = width / PANEL_TABS.length
  // An id without a tab gives -1, which is raised to 0, so the marker stands under the first tab
  // rather than left of the bar.
  const place = Math.max(
    0,
    PANEL_TABS.findIndex(({ id }) => id === active),
  )
  // Centres the marker in its tab: at a width of 300 each of the ten tabs has 30, so the third
  // starts at 60 and the marker goes to 60 + (30 - 18) / 2 = 66.
  const target = place * tab + (tab - MARKER) / 2

  useEffect(() => {
    left.set(withTiming(target, timing(DUR.calm, EASE.move)))
  }, [target, left])

  const slide = useAnimatedStyle(() => ({ transform: [{ translateX: left.get() }] }))
  return (
    <View style={styles.rule} onLayout={(event) => setWidth(event.nativeEvent.layout.width)}>
      {width > 0 && <Animated.View style={[styles.marker, { backgroundColor: look.amber }, slide]} />}
    </View>
  )
}

const styles = StyleSheet.create({
  bar: { flexDirection: 'row', borderBottomWidth: 1 },
  tab: { flex: 1, height: 32, alignItems: 'center', justifyContent: 'center' },
  rule: { position: 'absolute', left: 0, right: 0, bottom: -1, height: 2.5, pointerEvents: 'none' },
  marker: { width: MARKER, height: 2.5, borderTopLeftRadius: 2, borderTopRightRadius: 2 },
})
