import { StyleSheet, View } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { grouped } from '@/core/numbers'
import { CountUp } from '@/ui/motion-kit'
import { Card, CardHead } from '@/ui/notebook-kit'
import { Soft } from '@/ui/screen-kit'
import { dayTotals, totalsCaveat } from '../totals-rules'
import { dayLabel, type FoodEntry } from './day-rules'

type Props = { day: string; today: string; entries: FoodEntry[]; showsCalories: boolean }

/** The day's food in numbers, or how many things there are for whoever doesn't want numbers. */
export function TotalsCard({ day, today, entries, showsCalories }: Props) {
  const look = useNotebook()
  const totals = dayTotals(entries)
  const caveat = totalsCaveat(totals)
  const isKnown = (figure: 'protein_g' | 'carbs_g' | 'fat_g') => entries.some((entry) => entry[figure] !== null)
  const line = face(look, 'semibold', 17, { lineHeight: 24 })
  return (
    <Card>
      <CardHead title={dayLabel(day, today)} />
      {totals.total === 0 && <Text style={[line, styles.first]}>Nothing yet</Text>}
      {totals.total > 0 && !showsCalories && (
        <Text style={[line, styles.first]}>
          {totals.total === 1 ? '1 thing logged' : `${totals.total} things logged`}
        </Text>
      )}
      {totals.total > 0 && showsCalories && (
        <>
          <View style={styles.calories}>
            <CountUp
              value={totals.kcal}
              format={grouped}
              style={face(look, 'heavy', 38, { lineHeight: 46, letterSpacing: -1 })}
            />
            <Text style={face(look, 'medium', 15, { lineHeight: 21, color: look.inkSoft })}>kcal</Text>
          </View>
          <View style={styles.figures}>
            <Figure name="Protein" grams={isKnown('protein_g') ? totals.protein : null} />
            <Figure name="Carbs" grams={isKnown('carbs_g') ? totals.carbs : null} />
            <Figure name="Fat" grams={isKnown('fat_g') ? totals.fat : null} />
          </View>
          {caveat && <Soft size={13} text={caveat} style={styles.caveat} />}
        </>
      )}
    </Card>
  )
}

/** Null when no entry tells it, which isn't the same as none. */
function Figure({ name, grams }: { name: string; grams: number | null }) {
  const look = useNotebook()
  return (
    <View>
      <Text style={face(look, 'bold', 16, { lineHeight: 22, fontVariant: ['tabular-nums'] })}>
        {grams === null ? '–' : `${grouped(grams)} g`}
      </Text>
      <Text style={face(look, 'regular', 13, { lineHeight: 18, color: look.inkSoft })}>{name}</Text>
    </View>
  )
}

const styles = StyleSheet.create({
  first: { marginTop: 8 },
  calories: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'baseline', columnGap: 6, marginTop: 4 },
  figures: { flexDirection: 'row', flexWrap: 'wrap', columnGap: 28, rowGap: 8, marginTop: 8 },
  caveat: { marginTop: 10 },
})
