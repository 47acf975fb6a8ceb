/*
 * Shows what was spent in a month in its leading currency, with the month before, other currencies
 * and money received as lines below. Amounts are written through the shared amounts object, except
 * for the running count, which formats its own. The count is keyed by currency, so another
 * currency starts a new one.
 */
import { StyleSheet, View } from 'react-native'
import { shiftMonth } from '@/core/days'
import { joinedList } from '@/core/joined-list'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { CountUp } from '@/ui/motion-kit'
import { Card } from '@/ui/notebook-kit'
import { Soft } from '@/ui/screen-kit'
import { currencyOf, formatMoney } from '../amounts'
import { Hideable } from '../hideable'
import type { CurrencyTotal } from '../totals'
import type { Amounts } from '../use-amounts'
import { type MonthFigures, monthWord } from './month-figures'

/** While it counts, only whole units change: cents would flicker. */
const counting = (total: number, currency: string) => (value: number) => {
  // With two decimals the unit is 100: on the way to 5049 a value of 1267 is written as 1300, and
  // only the last one, equal to the total, shows its cents.
  const unit = 10 ** currencyOf(currency).decimals
  return formatMoney(value === total ? value : Math.round(value / unit) * unit, currency)
}

type Props = { month: string; figures: MonthFigures; amounts: Amounts }

/** What a month came to. */
export function SummaryCard({ month, figures, amounts }: Props) {
  const look = useNotebook()
  const { currency, total, before, others, received } = figures
  // Each currency keeps its own amount; they are joined as words and never summed.
  const list = (sums: CurrencyTotal[]) => joinedList(sums.map((sum) => amounts.write(sum.minor, sum.currency)))
  // A part with nothing to tell is false and drops out, so a month before without spending gives
  // no line. The texts serve as keys, and their first words keep them apart.
  const lines = [
    before > 0 && `In ${monthWord(shiftMonth(month, -1))}, ${amounts.write(before, currency)}`,
    others.length > 0 && `Also ${list(others)}`,
    received.length > 0 && `Received ${list(received)}`,
  ].filter((line) => line !== false)
  const large = face(look, 'heavy', 34, { lineHeight: 40, letterSpacing: -0.8 })
  return (
    <Card>
      <Hideable amounts={amounts} style={styles.whole}>
        {amounts.masked ? (
          <Text style={large}>{amounts.write(total, currency)}</Text>
        ) : (
          <CountUp
            key={currency}
            value={total}
            format={counting(total, currency)}
            numberOfLines={1}
            adjustsFontSizeToFit
            style={large}
          />
        )}
      </Hideable>
      <Text role="heading" aria-level={2} style={face(look, 'semibold', 14, { lineHeight: 20 })}>
        {`Spent in ${monthWord(month)}`}
      </Text>
      {lines.length > 0 && (
        <View style={styles.lines}>
          {lines.map((line) => (
            <Hideable key={line} amounts={amounts}>
              <Soft text={line} />
            </Hideable>
          ))}
        </View>
      )}
    </Card>
  )
}

const styles = StyleSheet.create({ whole: { alignSelf: 'flex-start' }, lines: { gap: 2, marginTop: 8 } })
