import { StyleSheet, View } from 'react-native'
import { dayNear, shiftDay, shiftDayByMonths } from '@/core/days'
import { Card, CardHead, Chip, PrintedButton } from '@/ui/notebook-kit'
import { ChipRow, ErrorLine, Field, LinkText, Mover, Soft, TextBox } from '@/ui/screen-kit'
import { AmountField } from '../amount-field'
import { currencyOf } from '../amounts'
import { yourTurnLine } from './committee-rules'
import type { AddCommittee } from './use-add-committee'

const SIZES = ['5', '6', '8', '10', '12']
const PACES = [
  { every: 'month', label: 'Every month' },
  { every: 'week', label: 'Every week' },
] as const

type Props = { adding: AddCommittee; currency: string; today: string; canClose: boolean }

/** The form for a new committee. */
export function AddCommitteeCard({ adding, currency, today, canClose }: Props) {
  const { form, startsOn, members, myTurn, busy, change } = adding
  const press = (act: () => void) => (busy ? undefined : act)
  const startAt = (day: string) => busy || change({ startsOn: day })
  return (
    <Card>
      <CardHead title="Add a committee" />
      <Field
        label="Name"
        placeholder="Like Office committee"
        maxLength={60}
        autoCapitalize="sentences"
        editable={!busy}
        value={form.name}
        onChangeText={(name) => change({ name })}
      />
      <AmountField
        label="What each member puts in"
        spoken={`What each member puts in, in ${currencyOf(currency).name}`}
        value={form.amount}
        onChangeText={(amount) => change({ amount })}
        currency={currency}
        editable={!busy}
        error={adding.errorAt('amount')}
      />
      <CardHead title="Members" />
      <ChipRow style={styles.choices}>
        {SIZES.map((size) => (
          <Chip
            key={size}
            label={size}
            selected={form.members === size}
            onPress={press(() => adding.setMembers(size))}
          />
        ))}
        <TextBox
          aria-label="How many members"
          placeholder="Other"
          keyboardType="number-pad"
          maxLength={2}
          editable={!busy}
          value={form.members}
          onChangeText={adding.setMembers}
          style={styles.other}
        />
      </ChipRow>
      {form.members !== '' && members === null && (
        <Soft size={13} text="A committee has 2 to 60 members." style={styles.hint} />
      )}
      <CardHead title="How often" />
      <ChipRow style={styles.choices}>
        {PACES.map(({ every, label }) => (
          <Chip key={every} label={label} selected={form.every === every} onPress={press(() => change({ every }))} />
        ))}
      </ChipRow>
      <CardHead title="Starts" />
      <View style={styles.choices}>
        <Mover
          text={dayNear(startsOn, today)}
          back="A day earlier"
          onBack={() => startAt(shiftDay(startsOn, -1))}
          forward="A day later"
          onForward={() => startAt(shiftDay(startsOn, 1))}
        />
        <View style={styles.months}>
          <LinkText label="A month earlier" onPress={() => startAt(shiftDayByMonths(startsOn, -1))} />
          <LinkText label="A month later" onPress={() => startAt(shiftDayByMonths(startsOn, 1))} />
        </View>
      </View>
      <CardHead title="Your turn, if you know it" />
      {members === null ? (
        <Soft size={13} text="Choose the members first." style={styles.choices} />
      ) : (
        <ChipRow style={styles.choices}>
          {Array.from({ length: members }, (_, place) => place + 1).map((turn) => (
            <Chip
              key={turn}
              small
              label={String(turn)}
              selected={myTurn === turn}
              onPress={press(() => change({ myTurn: myTurn === turn ? null : turn }))}
            />
          ))}
        </ChipRow>
      )}
      {members !== null && myTurn !== null && (
        <Soft
          text={yourTurnLine(
            { startsOn, every: form.every, members, currency, contributionMinor: adding.contributionMinor },
            myTurn,
            today,
          )}
          style={styles.hint}
        />
      )}
      <PrintedButton
        wide
        label="Add"
        icon="add"
        loading={busy}
        disabled={!adding.isComplete}
        onPress={() => void adding.add()}
      />
      <ErrorLine text={adding.errorAt('add')} />
      {!busy && (canClose || !adding.blank) && (
        <View style={styles.ways}>
          {canClose && <LinkText tone="quiet" label="Not now" onPress={() => adding.open(false)} />}
          {!adding.blank && <LinkText tone="quiet" label="Start over" onPress={adding.startOver} />}
        </View>
      )}
    </Card>
  )
}

const styles = StyleSheet.create({
  choices: { marginBottom: 16 },
  other: { width: 74 },
  hint: { marginTop: 6, marginBottom: 16 },
  months: { flexDirection: 'row', flexWrap: 'wrap', justifyContent: 'space-between', gap: 14, marginTop: 12 },
  ways: { flexDirection: 'row', gap: 20, marginTop: 14 },
})
