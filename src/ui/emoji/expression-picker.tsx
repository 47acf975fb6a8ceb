/*
 * Shows one pane at a time, either the emoji panel or content handed in by the caller, and keeps
 * the chosen tab in the store. The choice lives in useChosenPane: it starts as null, is filled in
 * once the store answers, and changes on a press or when a touch pins what is on show. What is
 * drawn is derived from that choice and the panes on offer, so the two may differ. Tabs reports
 * presses back and measures its own width, from which Marker works out where to slide.
 */
import { type ReactNode, useEffect, useState } from 'react'
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'
import Animated, { useAnimatedStyle, useSharedValue, withTiming } from 'react-native-reanimated'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { useT } from '@/core/look/texts'
import { store } from '@/platform/store'
import { select } from '@/ui/haptics'
import { DUR, EASE, timing } from '@/ui/motion/tokens'
import { Pressable } from '@/ui/pressable'
import { EmojiPanel } from './emoji-panel'

export type Pane = 'emoji' | 'gifs' | 'stickers'

const PANES: Pane[] = ['emoji', 'gifs', 'stickers']
const KEY = 'wendlow.picker.tab'
const BAR = 38
/**
 * Together with the bar's 38 this takes 44 from a picker's height, so 360 leaves 316 for the pane.
 * The bar's style uses the same two constants, which keeps it in step with paneHeight.
 */
const UNDER_BAR = 6
const INSET = 3

/** What a picker's height leaves for a pane under the tabs. */
export const paneHeight = (height: number) => height - BAR - UNDER_BAR

type Props = {
  onEmoji?: (emoji: string) => void
  /** Panes made by the caller; each is offered when it is given. */
  gifs?: ReactNode
  stickers?: ReactNode
  height?: number
  style?: StyleProp<ViewStyle>
}

/** Emoji, GIFs and stickers under one row of tabs. It opens on the tab that was last chosen anywhere. */
export function ExpressionPicker({ onEmoji, gifs, stickers, height = 320, style }: Props) {
  const { chosen, choose, stayWith } = useChosenPane()
  // A pane counts as given when its prop is truthy, so a caller may pass a condition joined to an
  // element, and false leaves the tab out.
  const offered = PANES.filter((pane) => ({ emoji: onEmoji, gifs, stickers })[pane])
  // A chosen pane that isn't offered yet stays chosen, and shows as soon as it is.
  const shown = chosen && offered.includes(chosen) ? chosen : (offered[0] ?? 'emoji')
  const others = shown === 'gifs' ? gifs : stickers
  // Not under a finger, though, nor over what is being typed: a tap meant for an emoji would send a GIF.
  const stay = () => stayWith(shown)

  // A single pane needs no tabs and gets the whole height. With no pane at all this leaves an
  // empty box of that height.
  if (offered.length < 2) {
    if (onEmoji) return <EmojiPanel onPick={onEmoji} height={height} style={style} />
    return (
      <View onTouchStart={stay} onFocus={stay} style={[{ height }, style]}>
        {others}
      </View>
    )
  }
  return (
    <View style={[{ height }, style]}>
      <Tabs offered={offered} shown={shown} onChoose={choose} />
      <View onTouchStart={stay} onFocus={stay} style={styles.pane}>
        {shown === 'emoji' && onEmoji ? <EmojiPanel onPick={onEmoji} height={paneHeight(height)} /> : others}
      </View>
    </View>
  )
}

function useChosenPane() {
  const [chosen, setChosen] = useState<Pane | null>(null)
  useEffect(() => {
    let over = false
    store.get(KEY).then(
      (stored) => {
        const pane = PANES.find((name) => name === stored)
        // The store answers after the first drawing. Only null is replaced, so a tab pressed or a
        // pane touched in the meantime wins over the stored one. A stored value that names no pane
        // changes nothing.
        if (pane && !over) setChosen((now) => now ?? pane)
      },
      () => {},
    )
    return () => {
      over = true
    }
  }, [])
  const choose = (pane: Pane) => {
    select()
    setChosen(pane)
    // The choice holds in this picker even when storing it fails. stayWith sets the state alone,
    // so a mere touch is not remembered for the next picker.
    store.set(KEY, pane).catch(() => {})
  }
  return { chosen, choose, stayWith: setChosen }
}

type TabsProps = { offered: Pane[]; shown: Pane; onChoose: (pane: Pane) => void }

function Tabs({ offered, shown, onChoose }: TabsProps) {
  const look = useNotebook()
  const tr = useT()
  // Marker waits until this is measured. Drawn at 0 with three tabs, it would start from a tab
  // width of -4 and slide in from there.
  const [width, setWidth] = useState(0)
  return (
    <View
      role="tablist"
      onLayout={({ nativeEvent }) => setWidth(nativeEvent.layout.width)}
      style={[styles.bar, { backgroundColor: look.raised }]}
    >
      {width > 0 && <Marker width={width} count={offered.length} place={offered.indexOf(shown)} />}
      {offered.map((pane) => (
        <Pressable
          key={pane}
          role="tab"
          aria-selected={pane === shown}
          hitSlop={{ top: 6, bottom: 6 }}
          onPress={() => pane !== shown && onChoose(pane)}
          style={styles.tab}
        >
          <Text style={face(look, 'semibold', 13, { color: pane === shown ? look.ink : look.inkSoft })}>
            {tr(`picker.${pane}`)}
          </Text>
        </Pressable>
      ))}
    </View>
  )
}

function Marker({ width, count, place }: { width: number; count: number; place: number }) {
  const look = useNotebook()
  // An inset stands before, between and after the tabs. A width of 300 with three tabs gives (300
  // - 12) / 3 = 96 for each, and the middle one starts at 3 + 1 * 99 = 102.
  const tab = (width - INSET * (count + 1)) / count
  const target = INSET + place * (tab + INSET)
  // Both values start at their targets, so the marker first appears in place and slides only when
  // the tab or the width changes.
  const left = useSharedValue(target)
  const wide = useSharedValue(tab)

  useEffect(() => {
    left.set(withTiming(target, timing(DUR.calm, EASE.move)))
    wide.set(withTiming(tab, timing(DUR.calm, EASE.move)))
  }, [target, tab, left, wide])

  const slide = useAnimatedStyle(() => ({ width: wide.get(), transform: [{ translateX: left.get() }] }))
  const edge = look.isNight && { borderWidth: 1, borderColor: look.line }
  return <Animated.View style={[styles.marker, look.shadow, { backgroundColor: look.sheet }, edge, slide]} />
}

const styles = StyleSheet.create({
  bar: {
    height: BAR,
    marginHorizontal: 12,
    marginBottom: UNDER_BAR,
    padding: INSET,
    gap: INSET,
    flexDirection: 'row',
    borderRadius: 12,
  },
  tab: { flex: 1, alignItems: 'center', justifyContent: 'center' },
  marker: { position: 'absolute', left: 0, top: INSET, height: BAR - 2 * INSET, borderRadius: 9 },
  pane: { flex: 1 },
})
