import { StyleSheet, View } from 'react-native'
import { dayWord } from '@/core/days'
import { face, kicker, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { hasPath } from '@/core/paths'
import { Icon } from '@/ui/icon'
import { Card, Rule } from '@/ui/notebook-kit'
import { go } from '@/ui/screen-kit'
import type { MoneyCategory } from '../categories'
import { CategoryMark } from '../category-mark'
import { Hideable } from '../hideable'
import type { MoneyEntryRecord } from '../records'
import { totalsLine } from '../totals'
import type { Amounts } from '../use-amounts'
import { AmountRow } from './amount-row'
import type { DayEntries } from './month-figures'

type Props = {
  day: DayEntries
  today: string
  /** A line of one's day has led here. */
  isAsked: boolean
  categoryOf: (key: string) => MoneyCategory
  amounts: Amounts
}

/** A day's entries, and what they come to. */
export function DayCard({ day: { id, entries }, today, isAsked, categoryOf, amounts }: Props) {
  const look = useNotebook()
  const total = totalsLine(entries, amounts.write)
  return (
    <>
      <View style={styles.head}>
        <View style={styles.day}>
          <Text style={kicker(look)}>{dayWord(id, today)}</Text>
          {isAsked && <Text style={face(look, 'semibold', 12, { color: look.amberText })}>From your day</Text>}
        </View>
        {total && (
          <Hideable amounts={amounts}>
            <Text style={face(look, 'semibold', 13, { color: look.inkSoft, fontVariant: ['tabular-nums'] })}>
              {total}
            </Text>
          </Hideable>
        )}
      </View>
      <Card style={isAsked && { borderWidth: 1.5, borderColor: look.inkSoft }}>
        {entries.map((entry, place) => (
          <View key={entry.id}>
            {place > 0 && <Rule />}
            <EntryRow entry={entry} category={categoryOf(entry.category)} amounts={amounts} />
          </View>
        ))}
      </Card>
    </>
  )
}

type RowProps = { entry: MoneyEntryRecord; category: MoneyCategory; amounts: Amounts }

function EntryRow({ entry, category, amounts }: RowProps) {
  const look = useNotebook()
  const { id, kind, receiptPath, amountMinor, currency } = entry
  const note = entry.note && amounts.words(entry.note)
  const received = kind === 'received'
  const amount = amounts.write(amountMinor, currency)
  const second = [received && 'Received', note].filter(Boolean).join(' · ')
  const spoken = [
    category.label,
    !amounts.masked && amount,
    received && 'received',
    note,
    receiptPath && 'with a receipt',
  ]
  return (
    <AmountRow
      amounts={amounts}
      amount={amount}
      label={spoken.filter(Boolean).join(', ')}
      onPress={hasPath('/money-entry') ? () => go(`/money-entry?id=${encodeURIComponent(id)}`) : undefined}
    >
      <View style={[styles.box, { borderColor: look.line }]}>
        <CategoryMark category={category} />
      </View>
      <View style={styles.words}>
        <Text numberOfLines={1} style={face(look, 'semibold', 15, { lineHeight: 21 })}>
          {category.label}
        </Text>
        {!!second && (
          <Text numberOfLines={1} style={face(look, 'regular', 13, { color: look.inkSoft, lineHeight: 18 })}>
            {second}
          </Text>
        )}
      </View>
      {receiptPath && <Icon name="receipt-outline" size={15} color={look.inkFaint} />}
    </AmountRow>
  )
}

const styles = StyleSheet.create({
  head: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'space-between',
    gap: 12,
    marginTop: 8,
    marginBottom: 10,
  },
  day: { flexShrink: 1, flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', columnGap: 10 },
  box: { width: 38, height: 38, alignItems: 'center', justifyContent: 'center', borderWidth: 1, borderRadius: 12 },
  words: { flex: 1 },
})
