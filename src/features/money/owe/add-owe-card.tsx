import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { dayWord } from '@/core/days'
import { face, kicker, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { Card, Chip, PrintedButton } from '@/ui/notebook-kit'
import { ChipRow, ErrorLine, Field } from '@/ui/screen-kit'
import { AmountField } from '../amount-field'
import { currencyOf } from '../amounts'
import { DaySheet } from '../day-sheet'
import type { Amounts } from '../use-amounts'
import { useAddOwe } from './use-add-owe'
import type { Owe } from './use-owe'

const DIRECTIONS = [
  { direction: 'lent', label: 'I lent' },
  { direction: 'borrowed', label: 'I borrowed' },
] as const

type Props = { uid: string; today: string; owe: Owe; amounts: Amounts }

/** Writes down what was lent to somebody, or borrowed from them. */
export function AddOweCard({ uid, today, owe, amounts }: Props) {
  const look = useNotebook()
  const { form, day, busy, last, ...adding } = useAddOwe(uid, today, owe)
  const [choosesDay, setChoosesDay] = useState(false)
  const { currency } = owe
  return (
    <Card>
      <ChipRow style={styles.directions}>
        {DIRECTIONS.map(({ direction, label }) => (
          <Chip
            key={direction}
            label={label}
            selected={form.direction === direction}
            onPress={busy ? undefined : () => adding.change({ direction })}
          />
        ))}
      </ChipRow>
      <Field
        label="Who"
        placeholder="Their name"
        maxLength={60}
        autoCapitalize="words"
        autoCorrect={false}
        editable={!busy}
        value={form.person}
        onChangeText={(person) => adding.change({ person })}
      />
      <AmountField
        value={form.amount}
        onChangeText={(amount) => adding.change({ amount })}
        currency={currency}
        spoken={`Amount in ${currencyOf(currency).name}`}
        editable={!busy}
        error={adding.errorAt('amount')}
      />
      <Field
        label="Note"
        placeholder="A word about it, if you like"
        multiline
        maxLength={280}
        editable={!busy}
        value={form.note}
        onChangeText={(note) => adding.change({ note })}
      />
      <View style={styles.end}>
        <View style={styles.when}>
          <Text style={kicker(look)}>When</Text>
          <Chip
            small
            opens
            label={dayWord(day, today)}
            selected={day !== today}
            onPress={busy ? undefined : () => setChoosesDay(true)}
          />
        </View>
        <PrintedButton
          label="Add"
          icon="add"
          loading={busy}
          disabled={!adding.isComplete}
          onPress={() => void adding.add()}
        />
      </View>
      <View aria-live="polite">
        <ErrorLine text={adding.errorAt('add')} />
        {last && (
          <Text style={face(look, 'medium', 13.5, { ...styles.added, color: look.green })}>
            {`Added ${amounts.write(last.amountMinor, last.currency)} ${last.direction} ${last.direction === 'lent' ? 'to' : 'from'} ${last.person}.`}
          </Text>
        )}
      </View>
      <DaySheet
        visible={choosesDay}
        day={day}
        today={today}
        onDay={(chosen) => adding.change({ localDate: chosen < today ? chosen : null })}
        onClose={() => setChoosesDay(false)}
      />
    </Card>
  )
}

const styles = StyleSheet.create({
  directions: { marginBottom: 14 },
  end: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', justifyContent: 'space-between', gap: 10 },
  when: { flexDirection: 'row', alignItems: 'center', gap: 10 },
  added: { marginTop: 10, lineHeight: 19 },
})
