import { StyleSheet, View } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { grouped } from '@/core/numbers'
import { useFontScale } from '@/platform/text-size'
import { CountUp } from '@/ui/motion-kit'
import { Card, CardHead } from '@/ui/notebook-kit'
import { Soft } from '@/ui/screen-kit'
import { dayTotals, totalsCaveat } from '../totals-rules'
import { dayLabel, type FoodEntry, nothingWords } from './day-rules'

type Props = {
  day: string
  today: string
  entries: FoodEntry[]
  showsCalories: boolean
  /** Something stands below that a tap eats again. */
  isTapped: boolean
}

const FIGURES = [
  ['Protein', 'protein_g', 'protein'],
  ['Carbs', 'carbs_g', 'carbs'],
  ['Fat', 'fat_g', 'fat'],
] as const

const NUMBER = 46
const FIGURE = 40
const GAP = 8

/** The day's food in numbers, or how many things there are for whoever doesn't want numbers. */
export function TotalsCard({ day, today, entries, showsCalories, isTapped }: Props) {
  const look = useNotebook()
  const scale = useFontScale()
  const isToday = day === today
  const totals = dayTotals(entries)
  const caveat = totalsCaveat(totals, isToday)
  // Nobody ate "0 g" of what no pack has told.
  const known = FIGURES.filter(([, column]) => entries.some((entry) => entry[column] !== null))
  return (
    <Card>
      <CardHead title={dayLabel(day, today)} />
      {/* As high empty as with all its figures: the first entry pushes nothing away that is pressed next. */}
      <View style={[styles.body, showsCalories && isTapped && { minHeight: (NUMBER + FIGURE + GAP) * scale }]}>
        {totals.counted > 0 && showsCalories ? (
          <View style={styles.calories}>
            <CountUp
              value={totals.kcal}
              format={grouped}
              style={face(look, 'heavy', 38, { lineHeight: NUMBER, letterSpacing: -1 })}
            />
            <Text style={face(look, 'medium', 15, { lineHeight: 21, color: look.inkSoft })}>kcal</Text>
          </View>
        ) : (
          <Text style={face(look, 'semibold', 17, { lineHeight: 24 })}>
            {totals.total === 0 ? nothingWords(isToday) : countWords(totals.total)}
          </Text>
        )}
        {showsCalories && (known.length > 0 || caveat) && (
          <View style={styles.figures}>
            {known.map(([name, , total]) => (
              <Figure key={name} name={name} grams={totals[total]} />
            ))}
            {caveat && <Soft size={13} text={caveat} style={styles.caveat} />}
          </View>
        )}
      </View>
    </Card>
  )
}

const countWords = (things: number) => (things === 1 ? '1 thing logged' : `${things} things logged`)

function Figure({ name, grams }: { name: string; grams: number }) {
  const look = useNotebook()
  return (
    <View>
      <Text style={face(look, 'bold', 16, { lineHeight: 22, fontVariant: ['tabular-nums'] })}>{grouped(grams)} g</Text>
      <Text style={face(look, 'regular', 13, { lineHeight: 18, color: look.inkSoft })}>{name}</Text>
    </View>
  )
}

const styles = StyleSheet.create({
  body: { justifyContent: 'center', gap: GAP },
  calories: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'baseline', columnGap: 6 },
  figures: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', columnGap: 24, rowGap: 8 },
  caveat: { flexGrow: 1, flexShrink: 1, flexBasis: 100 },
})
