/*
 * Draws the top of the staff console from a set of counters: a card with the member total and a
 * line about the week's newcomers, then a row of tiles. The load is handed in by the caller, so
 * nothing is fetched here. A counter that didn't come shows a dash, so that it can't be mistaken
 * for zero.
 */
import { StyleSheet, View } from 'react-native'
import { face, kicker, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { Icon } from '@/ui/icon'
import { Card, StatRow, StatTile } from '@/ui/notebook-kit'
import { Soft } from '@/ui/screen-kit'
import type { Console } from './use-console'

/**
 * Each pair is a key into the stats and the label on its tile, drawn in this order. `as const`
 * keeps the keys literal instead of widening them to string.
 */
const TILES = [
  ['users', 'Users'],
  ['entries', 'Entries'],
  ['thoughts', 'Thoughts'],
  ['circles', 'Circles'],
  ['messages', 'Messages'],
  ['new_users_7d', 'New (7d)'],
] as const

/** How many people there are, and how much of everything. */
export function Figures({ load }: { load: Console['stats'] }) {
  const look = useNotebook()
  // An answer in another state becomes an empty object, so the lookups below give undefined and
  // fall back to their dashes.
  const stats = load.data?.state === 'ready' ? load.data.value : {}
  // Undefined means that no number came, while 0 is a real answer and reads "0 joined in the last
  // 7 days".
  const joined = stats.new_users_7d
  return (
    <>
      <Card style={styles.row}>
        <View style={styles.words}>
          <Text style={kicker(look)}>Admin</Text>
          <Text style={face(look, 'bold', 26, { lineHeight: 34, letterSpacing: -0.5 })}>
            {`${stats.users?.toLocaleString() ?? '—'} members`}
          </Text>
          <Soft
            text={
              load.loading
                ? 'Loading the console…'
                : joined === undefined
                  ? "Couldn't load this week's numbers. Pull down to try again."
                  : `${joined.toLocaleString()} joined in the last 7 days`
            }
          />
        </View>
        <View style={[styles.ring, { borderColor: look.line }]}>
          <Icon name="shield-checkmark-outline" size={20} color={look.ink} />
        </View>
      </Card>
      <StatRow>
        {TILES.map(([key, label]) => (
          <StatTile key={key} label={label} value={stats[key] ?? '—'} />
        ))}
      </StatRow>
    </>
  )
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: 12 },
  words: { flex: 1, gap: 2 },
  ring: { width: 44, height: 44, borderRadius: 22, borderWidth: 1, alignItems: 'center', justifyContent: 'center' },
})
