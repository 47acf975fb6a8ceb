/*
 * Draws a complete emoji picker: a search field, category tabs, skin tones, a heading and a grid.
 * LegacyEmojiPicker owns the query, the category and the tone. On each drawing it passes the first
 * two, with the recorded picks, to pickerSections and runs the resulting sections together into
 * one list. A pick goes to the caller and then into the record, which feeds the recent tab. The
 * smaller components keep no state of their own and report presses through callbacks.
 */
import { FlashList } from '@shopify/flash-list'
import { useState } from 'react'
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'
import { capitals } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { useTheme } from '@/core/look/theme'
import { Icon } from '@/ui/icon'
import { Pressable } from '@/ui/pressable'
import { SearchField } from '@/ui/screen/search-field'
import { applySkinTone, EMOJI_CATEGORIES, SKIN_TONES } from './catalogue'
import { pickerSections, type ShownEntry } from './legacy-sections'
import { useRecentEmojis } from './recents'

type Props = {
  onPick: (emoji: string) => void
  style?: StyleProp<ViewStyle>
  /** The tab to open on: a category, or "recent". */
  initialCategory?: string
  /**
   * Without the field nothing can be typed, so the picker goes by category alone.
   */
  showSearch?: boolean
}

/** The small picker, over the app's own list of emoji. */
export function LegacyEmojiPicker({ onPick, style, initialCategory = 'recent', showSearch = true }: Props) {
  const palette = useTheme()
  // ready serves the heading only: while there is no section to name, it tells a record that is
  // still loading from one that is empty.
  const { recentEmojis, frequentEmojis, ready, recordEmoji, clearRecentEmojis } = useRecentEmojis()
  const [query, setQuery] = useState('')
  // The prop is read at the first drawing only. A different initialCategory passed later doesn't
  // switch the tab.
  const [category, setCategory] = useState(initialCategory)
  const [tone, setTone] = useState('')
  const sections = pickerSections(query, category, recentEmojis, frequentEmojis)
  // The recent tab can give two sections, the frequent picks and then the recent ones. The grid
  // shows them as one run under the first section's label, and an emoji that is in both appears
  // twice. That is why the list's keys include the place: the emoji alone would not be unique.
  const entries = sections.flatMap((section) => section.entries)
  // Clearing is offered for the recent picks, so a record with frequent ones alone doesn't bring
  // up the button.
  const canClear = category === 'recent' && recentEmojis.length > 0 && query === ''

  const shown = (entry: ShownEntry) =>
    entry.displayEmoji ?? (entry.supportsTone ? applySkinTone(entry.emoji, tone) : entry.emoji)
  // The cell hands over the emoji as it is drawn, so the tone is part of what is sent and
  // recorded. The caller comes first: if onPick throws, nothing is recorded.
  const pick = (emoji: string) => {
    onPick(emoji)
    recordEmoji(emoji)
  }
  return (
    <View
      style={[styles.picker, palette.shadow, { borderColor: palette.border, backgroundColor: palette.card }, style]}
    >
      {showSearch && (
        <SearchField
          small
          value={query}
          onChangeText={setQuery}
          placeholder="Search emoji"
          clear="Clear emoji search"
        />
      )}
      <Categories
        current={query === '' ? category : ''}
        onChoose={(id) => {
          // A category also ends the search. pickerSections puts a query before the category, so
          // with the query left in place the press would change nothing in the grid.
          setCategory(id)
          setQuery('')
        }}
      />
      <Tones current={tone} onChoose={setTone} />
      <View style={styles.heading}>
        <Text role="heading" style={[styles.title, { color: palette.inkFaint }]}>
          {sections[0]?.label ?? (ready ? 'No recent emoji yet' : 'Loading emoji')}
        </Text>
        {canClear && (
          <Pressable role="button" hitSlop={8} onPress={clearRecentEmojis}>
            <Text style={[styles.clear, { color: palette.actionSoftInk }]}>Clear</Text>
          </Pressable>
        )}
      </View>
      {entries.length === 0 ? (
        <Nothing searching={query.trim() !== ''} />
      ) : (
        <View style={styles.grid}>
          <FlashList
            data={entries}
            numColumns={8}
            keyExtractor={(entry, place) => `${place}-${entry.emoji}`}
            keyboardShouldPersistTaps="handled"
            renderItem={({ item }) => <Cell name={item.name} emoji={shown(item)} onPick={pick} />}
          />
        </View>
      )}
    </View>
  )
}

/**
 * "recent" is added here in front of the catalogue's categories. pickerSections and canClear test
 * for this very id, so all of them must change together.
 */
const TABS = [{ id: 'recent', label: 'Recent emoji', icon: '' }, ...EMOJI_CATEGORIES]

/**
 * The component marks a tab only by comparing ids. The parent decides what is current, and while
 * something is typed it passes on no category, as the results come from the whole catalogue.
 */
function Categories({ current, onChoose }: { current: string; onChoose: (id: string) => void }) {
  const palette = useTheme()
  return (
    <View role="tablist" style={styles.tabs}>
      {TABS.map(({ id, label, icon }) => {
        const selected = id === current
        return (
          <Pressable
            key={id}
            role="tab"
            aria-selected={selected}
            aria-label={label}
            hitSlop={{ top: 5, bottom: 5 }}
            onPress={() => onChoose(id)}
            style={[styles.tab, selected && { backgroundColor: palette.ink }]}
          >
            {icon ? (
              <Text allowFontScaling={false} style={styles.tabEmoji}>
                {icon}
              </Text>
            ) : (
              <Icon name="time-outline" size={20} color={selected ? palette.bg : palette.inkLight} />
            )}
          </Pressable>
        )
      })}
    </View>
  )
}

/**
 * Each choice is previewed on a waving hand through applySkinTone, the same function that tones
 * the grid. The spoken labels count by place in SKIN_TONES, so reordering that list changes what a
 * screen reader says, while the value compared and passed on remains the tone itself.
 */
function Tones({ current, onChoose }: { current: string; onChoose: (tone: string) => void }) {
  const palette = useTheme()
  return (
    <View role="radiogroup" aria-label="Skin tone" style={styles.tones}>
      <Text style={[styles.toneLabel, { color: palette.inkMid }]}>Skin tone</Text>
      {SKIN_TONES.map((tone, place) => (
        <Pressable
          key={tone}
          role="radio"
          aria-checked={tone === current}
          aria-label={tone ? `Skin tone ${place}` : 'Default skin tone'}
          hitSlop={{ top: 6, bottom: 6 }}
          onPress={() => onChoose(tone)}
          style={[styles.tone, tone === current && { backgroundColor: palette.ink, borderColor: palette.ink }]}
        >
          <Text allowFontScaling={false} style={styles.tabEmoji}>
            {applySkinTone('👋', tone)}
          </Text>
        </Pressable>
      ))}
    </View>
  )
}

/**
 * The emoji arrives with its tone already applied, and a press gives back that same string, so
 * what is picked is what was seen. The name serves as the label for screen readers.
 */
function Cell({ name, emoji, onPick }: { name: string; emoji: string; onPick: (emoji: string) => void }) {
  const palette = useTheme()
  return (
    <Pressable
      role="button"
      aria-label={name}
      onPress={() => onPick(emoji)}
      style={({ pressed }) => [
        styles.cell,
        pressed && { backgroundColor: palette.actionSoft, transform: [{ scale: 0.9 }] },
      ]}
    >
      <Text allowFontScaling={false} style={styles.emoji}>
        {emoji}
      </Text>
    </Pressable>
  )
}

/**
 * Takes the place of the grid when there are no entries. The parent trims the query before it sets
 * searching, as pickerSections does, so a query of blanks alone counts as no search and brings the
 * words for an empty record.
 */
function Nothing({ searching }: { searching: boolean }) {
  const palette = useTheme()
  return (
    <View aria-live="polite" style={styles.nothing}>
      <Text style={styles.nothingEmoji}>{searching ? '🔎' : '🕰️'}</Text>
      <Text style={[styles.nothingTitle, { color: palette.ink }]}>
        {searching ? 'No emoji found' : 'Your recent emoji will appear here'}
      </Text>
      <Text style={[styles.nothingText, { color: palette.inkMid }]}>
        {searching ? 'Try a feeling, object, or activity.' : 'Pick an emoji from any category to begin.'}
      </Text>
    </View>
  )
}

const styles = StyleSheet.create({
  picker: { minHeight: 390, maxHeight: 520, borderRadius: 18, borderWidth: 1, padding: 12, gap: 10 },
  tabs: { flexDirection: 'row', justifyContent: 'space-between' },
  tab: { width: 34, flexShrink: 1, height: 34, borderRadius: 10, alignItems: 'center', justifyContent: 'center' },
  tabEmoji: { fontSize: 18, lineHeight: 24 },
  tones: { flexDirection: 'row', alignItems: 'center', gap: 4 },
  toneLabel: { flex: 1, fontSize: 12, fontWeight: '600' },
  tone: {
    width: 32,
    height: 32,
    borderRadius: 9,
    borderWidth: 1,
    borderColor: 'transparent',
    alignItems: 'center',
    justifyContent: 'center',
  },
  heading: { flexDirection: 'row', justifyContent: 'space-between', alignItems: 'center' },
  title: { fontSize: 11, fontWeight: '600', letterSpacing: 1.2, textTransform: capitals },
  clear: { fontSize: 12, fontWeight: '700' },
  grid: { flex: 1 },
  cell: { aspectRatio: 1, borderRadius: 10, alignItems: 'center', justifyContent: 'center' },
  emoji: { fontSize: 27, lineHeight: 34 },
  nothing: { flex: 1, alignItems: 'center', justifyContent: 'center', paddingVertical: 24, gap: 4 },
  nothingEmoji: { fontSize: 30, lineHeight: 40 },
  nothingTitle: { fontSize: 15, lineHeight: 21, fontWeight: '600', textAlign: 'center' },
  nothingText: { fontSize: 13.5, lineHeight: 19, textAlign: 'center' },
})
