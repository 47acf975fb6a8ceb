import { StyleSheet, View } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { select } from '@/ui/haptics'
import { Card, CardHead, ProgressBar } from '@/ui/notebook-kit'
import type { MoneyCategory } from '../categories'
import { CategoryMark } from '../category-mark'
import type { Amounts } from '../use-amounts'
import { AmountRow } from './amount-row'
import type { MonthFigures } from './month-figures'

type Props = {
  figures: MonthFigures
  categoryOf: (key: string) => MoneyCategory
  amounts: Amounts
  /** The only one whose entries are shown. */
  only: string | null
  onOnly: (category: string | null) => void
}

/** What was spent on what. A press on one shows its entries alone. */
export function CategoryCard({ figures, categoryOf, amounts, only, onOnly }: Props) {
  const look = useNotebook()
  const { currency, categories, others } = figures
  return (
    <Card style={styles.card}>
      <CardHead title="By category" right={others.length > 0 ? currency : undefined} />
      {categories.map(({ category: key, minor, share }, at) => {
        const category = categoryOf(key)
        const amount = amounts.write(minor, currency)
        return (
          <View key={key} style={[at === 0 && styles.first, only !== null && only !== key && styles.dim]}>
            <AmountRow
              amounts={amounts}
              amount={amount}
              label={amounts.masked ? category.label : `${category.label}, ${amount}`}
              selected={only === key}
              onPress={() => {
                select()
                onOnly(only === key ? null : key)
              }}
            >
              <CategoryMark category={category} />
              <Text numberOfLines={1} style={face(look, 'medium', 15, { ...styles.label, lineHeight: 21 })}>
                {category.label}
              </Text>
            </AmountRow>
            <ProgressBar pct={share * 100} />
          </View>
        )
      })}
    </Card>
  )
}

const styles = StyleSheet.create({
  card: { gap: 8 },
  first: { marginTop: -10 },
  dim: { opacity: 0.5 },
  label: { flex: 1 },
})
