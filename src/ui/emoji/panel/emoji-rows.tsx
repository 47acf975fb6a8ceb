/*
 * Turns one panel item into what the list shows: a title, or a line of eight equal places. A cell
 * looks its emoji up in the table for the spoken name and to learn whether it takes a skin tone. A
 * tap hands the emoji up exactly as drawn, tone included, while a long press hands up the table
 * row, from which the panel opens its tone strip.
 */
import { StyleSheet, View } from 'react-native'
import { kicker, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { useT } from '@/core/look/texts'
import { Pressable } from '@/ui/pressable'
import { type EmojiRow, rowFor } from '../emoji-table'
import type { PanelItem } from './panel-items'

const HOLD_MS = 320
/**
 * As many places as panel-items puts cells in a row, so the two must change together. With ten
 * finds the second row holds two emoji and six empty views.
 */
const PLACES = [0, 1, 2, 3, 4, 5, 6, 7]

type Picks = { onPick: (emoji: string) => void; onHold: (row: EmojiRow) => void }

/** One line of the panel: a section's title, or eight emoji side by side. */
export function PanelLine({ item, ...picks }: Picks & { item: PanelItem }) {
  if (item.kind === 'head') return <SectionHead sec={item.sec} found={item.found} />
  return (
    <View style={styles.row}>
      {/* A short row keeps its empty places, so that emoji stand under one another. */}
      {PLACES.map((place) => {
        const emoji = item.cells[place]
        return emoji ? <Cell key={place} emoji={emoji} {...picks} /> : <View key={place} style={styles.cell} />
      })}
    </View>
  )
}

/**
 * A count is given only for search results, where the title becomes a live region that announces
 * each new number. Zero never gets here, as an empty section has no title.
 */
function SectionHead({ sec, found }: { sec: string; found?: number }) {
  const look = useNotebook()
  const tr = useT()
  return (
    <View style={styles.head}>
      <Text role="heading" aria-live={found === undefined ? undefined : 'polite'} style={kicker(look)}>
        {found === undefined ? tr(`emoji.sec.${sec}`) : tr('emoji.found', { n: found })}
      </Text>
    </View>
  )
}

function Cell({ emoji, onPick, onHold }: Picks & { emoji: string }) {
  const look = useNotebook()
  const tr = useT()
  // A toned emoji finds the row of its plain form, so holding 👍🏽 offers the tones of 👍. An emoji
  // without a row is still drawn and can be picked, but not held.
  const row = rowFor(emoji)
  const takesTone = row?.[4] ?? false
  return (
    <Pressable
      role="button"
      aria-label={row?.[1] ?? emoji}
      accessibilityHint={takesTone ? tr('emoji.holdTones') : undefined}
      delayLongPress={HOLD_MS}
      onPress={() => onPick(emoji)}
      onLongPress={row && takesTone ? () => onHold(row) : undefined}
      style={({ pressed }) => [styles.cell, pressed && { backgroundColor: look.raised, transform: [{ scale: 0.88 }] }]}
    >
      <Text allowFontScaling={false} style={styles.emoji}>
        {emoji}
      </Text>
    </Pressable>
  )
}

const styles = StyleSheet.create({
  head: { height: 30, justifyContent: 'flex-end', paddingHorizontal: 6, paddingBottom: 4 },
  row: { height: 44, flexDirection: 'row' },
  cell: { flex: 1, alignItems: 'center', justifyContent: 'center', borderRadius: 10 },
  emoji: { fontSize: 26, lineHeight: 32 },
})
