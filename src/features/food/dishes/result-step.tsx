import { StyleSheet, View } from 'react-native'
import { face, kicker, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { SheetTitle, Soft } from '@/ui/screen-kit'
import { countWords, type DishEstimate, type KcalRange, rangeLine } from './dish-rules'
import { OTHER_ID, TABLE_VERSION, unitLabel } from './dish-table'
import { dishName, type SheetDish } from './named-meal'

function lineOf(dish: SheetDish, range: KcalRange | null | undefined): string {
  const counted = dish.id === OTHER_ID ? '' : `, ${countWords(dish.count)} ${unitLabel(dish.unit)}`
  return `${dishName(dish)}${counted}${range ? `: about ${range.low} to ${range.high}` : ''}`
}

export function ResultStep({ dishes, estimate }: { dishes: SheetDish[]; estimate: DishEstimate }) {
  const look = useNotebook()
  const { total, perDish, noFigure, wide } = estimate
  return (
    <View style={styles.step}>
      <Text style={kicker(look)}>From your photo and your answers</Text>
      <SheetTitle text={total ? rangeLine(total) : 'No figure for these yet'} />
      <Soft
        text={
          total
            ? 'A guess from your photo and your answers. Real meals vary.'
            : 'Our food table does not have numbers for these dishes yet. You can keep the photo and the dishes.'
        }
      />
      {wide && <Soft text="A wide guess. Treat it as a rough idea." />}
      {total && noFigure > 0 && (
        <Soft text={noFigure === 1 ? '1 dish has no figure.' : `${noFigure} dishes have no figure.`} />
      )}
      <View style={[styles.dishes, { borderColor: look.line }]}>
        {dishes.map((dish, place) => (
          <Text key={dish.key} style={face(look, 'medium', 15, { lineHeight: 21 })}>
            {lineOf(dish, perDish[place])}
          </Text>
        ))}
      </View>
      {total && <Soft size={13} text={`Food table ${TABLE_VERSION}`} />}
    </View>
  )
}

const styles = StyleSheet.create({
  step: { gap: 8 },
  dishes: { gap: 8, borderTopWidth: 1, paddingTop: 14, marginTop: 6, marginBottom: 4 },
})
