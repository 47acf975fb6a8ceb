import { StyleSheet, View } from 'react-native'
import { type DayItem, latest, summaryLine } from '@/core/day/day-lines'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { hasPath } from '@/core/paths'
import { DayRow, leadsOn } from '@/features/journal/day/day-row'
import { Gliding } from '@/ui/motion/gliding'
import { appear } from '@/ui/motion/tokens'
import { Card, CardHead } from '@/ui/notebook/card'
import { go } from '@/ui/screen/navigation'
import { opening } from '@/ui/screen/open-path'
import { LinkText } from '@/ui/screen/words'
import { LoadError } from '@/ui/states'

const SHOWN = 4

type Props = {
  /** What the day has collected, in the order of its sources. */
  items: DayItem[]
  date: string
  /** Nothing could be read. */
  failed: boolean
  onRetry?: () => unknown
}

/** The day counted in one line, and the latest things in it. */
export function TodaySoFar({ items, date, failed, onRetry }: Props) {
  const look = useNotebook()
  if (items.length === 0) {
    if (!failed || !onRetry) return null
    return (
      <Card>
        <CardHead title="Today so far" />
        <LoadError compact title="Couldn't load what you did today" onRetry={onRetry} />
      </Card>
    )
  }
  const whole = `/day?date=${date}`
  const summary = summaryLine(items)
  // Of a night that stands on a page, say, nobody may know the time.
  const rows = [...latest(items, SHOWN), ...items.filter(({ at }) => !at)].slice(0, SHOWN)
  const keepsRoom = rows.some(leadsOn)
  return (
    <Gliding entering={appear()}>
      <Card>
        <CardHead title="Today so far" onPress={opening(whole)} />
        {summary !== '' && <Text style={face(look, 'semibold', 15, styles.summary)}>{summary}</Text>}
        <View style={styles.rows}>
          {rows.map((item, place) => (
            <DayRow key={item.id} item={item} first={place === 0} keepsRoom={keepsRoom} />
          ))}
        </View>
        {hasPath(whole) && <LinkText label="See the whole day" onPress={() => go(whole)} style={styles.more} />}
      </Card>
    </Gliding>
  )
}

const styles = StyleSheet.create({
  summary: { lineHeight: 21 },
  rows: { marginTop: 4 },
  more: { marginTop: 6 },
})
