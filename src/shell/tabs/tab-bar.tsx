import type { Tabs } from 'expo-router/js-tabs'
import { type ComponentProps, useEffect, useRef, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import Animated, { useAnimatedStyle, useSharedValue, withTiming } from 'react-native-reanimated'
import { useT } from '@/core/look/texts'
import { useTheme } from '@/core/look/theme'
import { DUR, EASE, timing } from '@/ui/motion/tokens'
import { TabItem } from './tab-item'
import { TABS } from './tab-table'

type Props = Parameters<NonNullable<ComponentProps<typeof Tabs>['tabBar']>>[0]

/** Without the safe area below it. */
export const TAB_BAR = 60
const INDICATOR = 22

export function NotebookTabBar({ state, descriptors, emitter, navigateToTab, insets }: Props) {
  const palette = useTheme()
  const t = useT()
  const [width, setWidth] = useState(0)

  return (
    <View
      role="tablist"
      onLayout={({ nativeEvent }) => setWidth(nativeEvent.layout.width)}
      style={[
        styles.bar,
        {
          height: TAB_BAR + insets.bottom,
          paddingBottom: 8 + insets.bottom,
          backgroundColor: palette.card,
          borderTopColor: palette.border,
        },
      ]}
    >
      {state.routes.map((route, index) => {
        const tab = TABS.find(({ name }) => name === route.name)
        const options = descriptors[route.key]?.options
        const title = tab ? t(tab.text) : (options?.title ?? route.name)
        const focused = index === state.index
        return (
          <TabItem
            key={route.key}
            title={title}
            icon={tab?.icon ?? 'ellipse'}
            outline={tab?.outline ?? 'ellipse-outline'}
            focused={focused}
            label={options?.tabBarAccessibilityLabel ?? title}
            hint={tab?.hold && t(tab.hold.hint)}
            onPress={() => {
              const event = emitter.emit({ type: 'tabPress', target: route.key, canPreventDefault: true })
              if (!focused && !event.defaultPrevented) navigateToTab(route.key)
            }}
            onLongPress={() => {
              emitter.emit({ type: 'tabLongPress', target: route.key })
              tab?.hold?.act()
            }}
          />
        )
      })}
      <Indicator barWidth={width} tabs={state.routes.length} focused={state.index} />
    </View>
  )
}

/** The bar above the focused tab. It appears in its place, and slides from then on. */
function Indicator({ barWidth, tabs, focused }: { barWidth: number; tabs: number; focused: number }) {
  const { action } = useTheme()
  const x = useSharedValue(0)
  const shown = useSharedValue(0)
  const placed = useRef(false)

  useEffect(() => {
    if (barWidth === 0) return
    const tabWidth = barWidth / Math.max(1, tabs)
    const left = tabWidth * focused + tabWidth / 2 - INDICATOR / 2
    x.set(placed.current ? withTiming(left, timing(DUR.calm, EASE.move)) : left)
    placed.current = true
    shown.set(1)
  }, [barWidth, tabs, focused, x, shown])

  const place = useAnimatedStyle(() => ({ opacity: shown.get(), transform: [{ translateX: x.get() }] }))
  return <Animated.View style={[styles.indicator, { backgroundColor: action }, place]} />
}

const styles = StyleSheet.create({
  bar: { flexDirection: 'row', paddingTop: 6, borderTopWidth: 1 },
  indicator: {
    position: 'absolute',
    top: 0,
    left: 0,
    width: INDICATOR,
    height: 3,
    borderBottomLeftRadius: 3,
    borderBottomRightRadius: 3,
    pointerEvents: 'none',
  },
})
