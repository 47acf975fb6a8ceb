import { StyleSheet, View } from 'react-native'
import { type DayItem, groupByPart } from '@/core/day/day-lines'
import { kicker, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { Card, CardHead } from '@/ui/notebook-kit'
import { DayRow, leadsOn } from './day-row'

/** Photos and prayers are told to Today with a way to this page, where they stand above. */
const isHere = ({ href }: DayItem) => typeof href === 'string' && href.startsWith('/day?')

/** What every feature has to tell of a day, from morning to evening. */
export function ThroughTheDay({ items: told }: { items: DayItem[] }) {
  const look = useNotebook()
  const items = told.map((item) => (isHere(item) ? { ...item, href: null } : item))
  const keepsRoom = items.some(leadsOn)
  return (
    <Card>
      <CardHead title="Through the day" />
      {groupByPart(items).map(({ part, items: lines }, at) => (
        <View key={part} style={[styles.part, at > 0 && styles.next]}>
          <Text role="heading" aria-level={3} style={[kicker(look), { color: look.amberText }]}>
            {part}
          </Text>
          {lines.map((item, place) => (
            <DayRow key={item.id} item={item} first={place === 0} keepsRoom={keepsRoom} />
          ))}
        </View>
      ))}
    </Card>
  )
}

const styles = StyleSheet.create({
  part: { marginBottom: -6 },
  next: { marginTop: 16 },
})
