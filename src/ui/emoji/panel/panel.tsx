import { FlashList, type FlashListRef } from '@shopify/flash-list'
import { useRef, useState } from 'react'
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'
import { useReducedMotion } from 'react-native-reanimated'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { useT } from '@/core/look/texts'
import { select, tap } from '@/ui/haptics'
import { useOnceStill } from '@/ui/use-once-still'
import type { EmojiRow } from '../emoji-table'
import { withTone } from '../emoji-text'
import { useRecentEmojis } from '../recents'
import { useDefaultTone } from './default-tone'
import { PanelLine } from './emoji-rows'
import { type PanelItem, panelItems } from './panel-items'
import { PanelTabs } from './panel-tabs'
import { HAND, SearchBar } from './search-bar'
import { ToneStrip } from './tone-strip'

/** A row holds eight emoji: many rows out of sight would hold up the opening. */
const DRAWN_AHEAD = 130
/** Longer than any jump takes. */
const JUMP_MS = 900

export type PanelProps = { onPick: (emoji: string) => void; style?: StyleProp<ViewStyle>; height?: number }

/** Every emoji the phone can draw, with search, recent ones and skin tones. It is reached through emoji-panel.tsx. */
export default function Panel({ onPick, style, height }: PanelProps) {
  const look = useNotebook()
  const tr = useT()
  const { recentEmojis, ready, recordEmoji } = useRecentEmojis()
  const [query, setQuery] = useState('')
  const [stored, setTone] = useDefaultTone()
  const tone = stored ?? 0
  const [choosingTone, setChoosingTone] = useState(false)
  const [held, setHeld] = useState<EmojiRow | null>(null)
  // A picked emoji comes to the front once nobody taps any more: 😂 tapped three times would otherwise be three emoji.
  const recent = useOnceStill(ready ? recentEmojis : undefined) ?? []
  const items = panelItems(query, recent, tone)
  const { list, active, jump, follow, toTop } = useSections(items)

  const pick = (emoji: string) => {
    tap()
    onPick(emoji)
    recordEmoji(emoji)
  }
  return (
    <View style={[styles.panel, { height, backgroundColor: look.sheet, borderColor: look.line }, style]}>
      <SearchBar
        query={query}
        onQuery={(words) => {
          setQuery(words)
          toTop()
        }}
        tone={tone}
        choosingTone={choosingTone}
        onTonePress={() => setChoosingTone(!choosingTone)}
      />
      {choosingTone && (
        <ToneStrip
          label={tr('emoji.defaultToneShort')}
          emoji={HAND}
          current={tone}
          onChoose={(next) => {
            select()
            setTone(next)
            setChoosingTone(false)
          }}
          onClose={() => setChoosingTone(false)}
        />
      )}
      {held && (
        <ToneStrip
          label={held[1]}
          emoji={held[0]}
          onChoose={(chosen) => {
            pick(withTone(held[0], chosen))
            setHeld(null)
          }}
          onClose={() => setHeld(null)}
        />
      )}
      {query === '' && <PanelTabs active={active} onChoose={jump} />}
      <View style={styles.list}>
        {/* Drawn once it is known what stands at its top: nothing jumps or changes colour under a finger. */}
        {ready && stored !== undefined && (
          <FlashList
            ref={list}
            data={items}
            keyExtractor={({ key }) => key}
            getItemType={({ kind }) => kind}
            renderItem={({ item }) => <PanelLine item={item} onPick={pick} onHold={setHeld} />}
            ListEmptyComponent={
              <Text aria-live="polite" style={[face(look, 'regular', 13.5, { color: look.inkSoft }), styles.none]}>
                {tr('emoji.none')}
              </Text>
            }
            drawDistance={DRAWN_AHEAD}
            keyboardShouldPersistTaps="handled"
            showsVerticalScrollIndicator={false}
            onScroll={({ nativeEvent }) => follow(nativeEvent.contentOffset.y)}
            contentContainerStyle={styles.content}
          />
        )}
      </View>
    </View>
  )
}

/** Keeps the tabs and the list together: a tab brings its section up, and the section in view marks its tab. */
function useSections(items: PanelItem[]) {
  const list = useRef<FlashListRef<PanelItem>>(null)
  const still = useReducedMotion()
  const [inView, setInView] = useState<string>()
  /** Where a tab has sent the list, and when: the sections that pass by on the way aren't marked. */
  const bound = useRef({ sec: '', at: 0 })

  const jump = (sec: string) => {
    const index = items.findIndex((item) => item.sec === sec)
    if (index < 0) return
    select()
    setInView(sec)
    bound.current = { sec, at: Date.now() }
    list.current?.scrollToIndex({ index, animated: !still })
  }
  const follow = (scrolled: number) => {
    const sec = items[firstInView(list.current, scrolled)]?.sec
    if (!sec || sec === 'search') return
    if (sec === bound.current.sec) bound.current.at = 0
    if (Date.now() - bound.current.at > JUMP_MS) setInView(sec)
  }
  /** What is found begins at the top, however far somebody had scrolled before. */
  const toTop = () => {
    setInView(undefined)
    list.current?.scrollToOffset({ offset: 0, animated: false })
  }
  const first = items[0]?.sec
  const active = inView && items.some(({ sec }) => sec === inView) ? inView : first === 'search' ? 'recent' : first
  return { list, active: active ?? 'recent', jump, follow, toTop }
}

/** A line is in view while a tenth of it is. */
function firstInView(list: FlashListRef<PanelItem> | null, scrolled: number): number {
  const first = list?.getFirstVisibleIndex() ?? -1
  const line = list?.getLayout(first)
  return line && line.y + 0.9 * line.height <= scrolled ? first + 1 : first
}

const styles = StyleSheet.create({
  panel: { borderTopWidth: 1, overflow: 'hidden' },
  list: { flex: 1 },
  content: { paddingHorizontal: 8, paddingBottom: 8 },
  none: { paddingHorizontal: 24, paddingVertical: 28, textAlign: 'center', lineHeight: 19 },
})
