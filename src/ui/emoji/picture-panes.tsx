/*
 * Offers GIFs and stickers to pick, and hands the choice to the caller as rich media. GIFs come
 * straight from the provider's grid. The sticker pane begins with the app's own moods and adds
 * tabs for the provider's stickers once klipyReady has answered yes; until then, or after a no,
 * the moods are all there is.
 */
import { useEffect, useState } from 'react'
import { ScrollView, StyleSheet, View } from 'react-native'
import { Text } from '@/core/look/text'
import { useTheme } from '@/core/look/theme'
import { tap } from '@/ui/haptics'
import { Pressable } from '@/ui/pressable'
import { ANIMATED } from './animated'
import { AnimatedEmoji } from './animated-emoji'
import { KlipyGrid } from './gif-grid'
import { notoEmoji } from './keys'
import { klipyReady } from './klipy'
import type { RichMedia } from './rich-media'

type Props = { onPick: (media: RichMedia) => void; height?: number }

/**
 * Kept free above the stickers even without tabs, and taken off the grid's height: of 320 the grid
 * gets 290.
 */
const TABS_HEIGHT = 30
const TABS = [
  { id: 'moods', label: 'Moods' },
  { id: 'klipy', label: 'More stickers' },
] as const

/**
 * Doesn't ask whether the provider is ready; a caller that needs to know has useKlipyReady.
 */
export function GifPane({ onPick, height }: Props) {
  return <KlipyGrid kind="gifs" onPick={onPick} height={height} />
}

/** The app's own moving stickers, and the provider's where it can be reached. */
export function StickerPane({ onPick, height = 320 }: Props) {
  const ready = useKlipyReady()
  // Starts on the moods, so the answer about the provider only adds the tabs and doesn't swap the
  // stickers under a finger.
  const [tab, setTab] = useState<'moods' | 'klipy'>('moods')
  return (
    <View style={{ height }}>
      {/* They have their room from the start: a tap on a sticker sends it. */}
      <View style={styles.head}>{ready && <Tabs tab={tab} onChoose={setTab} />}</View>
      {ready && tab === 'klipy' ? (
        <KlipyGrid kind="stickers" onPick={onPick} height={height - TABS_HEIGHT} />
      ) : (
        <Moods onPick={onPick} />
      )}
    </View>
  )
}

/**
 * False until the answer is there, so callers can't tell "not yet" from "no". It is asked once for
 * each mounted view.
 */
export function useKlipyReady(): boolean {
  const [ready, setReady] = useState(false)
  useEffect(() => {
    // Keeps an answer that comes after unmounting from setting state.
    let gone = false
    klipyReady().then((answer) => {
      if (!gone) setReady(answer)
    })
    return () => {
      gone = true
    }
  }, [])
  return ready
}

type TabsProps = { tab: string; onChoose: (tab: 'moods' | 'klipy') => void }

function Tabs({ tab, onChoose }: TabsProps) {
  const palette = useTheme()
  return (
    <View role="tablist" style={styles.tabs}>
      {TABS.map(({ id, label }) => (
        <Pressable
          key={id}
          role="tab"
          aria-selected={id === tab}
          hitSlop={{ top: 12, bottom: 12, left: 7, right: 7 }}
          onPress={() => onChoose(id)}
        >
          <Text
            style={[styles.tab, id === tab ? [styles.chosen, { color: palette.ink }] : { color: palette.inkFaint }]}
          >
            {label}
          </Text>
        </Pressable>
      ))}
    </View>
  )
}

/**
 * One button for each entry of ANIMATED, four to a line. The pictures stand still here, as play is
 * false.
 */
function Moods({ onPick }: Pick<Props, 'onPick'>) {
  return (
    <ScrollView keyboardShouldPersistTaps="handled" contentContainerStyle={styles.moods}>
      {Object.keys(ANIMATED).map((code) => (
        <Pressable
          key={code}
          role="button"
          aria-label={`Sticker ${notoEmoji(code)}`}
          onPress={() => {
            tap()
            // Sends the code, not the emoji's character: notoEmoji turns it into the character
            // only for the label and the drawing.
            onPick({ kind: 'sticker', provider: 'noto', code })
          }}
          style={({ pressed }) => [styles.mood, pressed && styles.pressed]}
        >
          <AnimatedEmoji emoji={notoEmoji(code)} size={60} play={false} />
        </Pressable>
      ))}
    </ScrollView>
  )
}

const styles = StyleSheet.create({
  head: { height: TABS_HEIGHT },
  tabs: { height: TABS_HEIGHT, flexDirection: 'row', alignItems: 'center', gap: 14, paddingHorizontal: 14 },
  tab: { fontSize: 13, lineHeight: 20, fontWeight: '700' },
  chosen: { textDecorationLine: 'underline' },
  moods: { flexDirection: 'row', flexWrap: 'wrap', paddingHorizontal: 8, paddingBottom: 8 },
  mood: { width: '25%', aspectRatio: 1, alignItems: 'center', justifyContent: 'center' },
  pressed: { transform: [{ scale: 0.92 }] },
})
