import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { face, kicker, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import type { CircleMember } from '@/features/circles/members/members-store'
import { currencyOf, formatMoney } from '@/features/money/amounts'
import { CurrencyChips } from '@/features/money/currency-chips'
import { ButtonRow } from '@/ui/foot'
import { select } from '@/ui/haptics'
import { TickMark } from '@/ui/notebook/tick-mark'
import { PrintedButton, QuietButton } from '@/ui/notebook-kit'
import { Pressable } from '@/ui/pressable'
import { Chip, ChipRow, LinkText, Segments, Soft, TextBox } from '@/ui/screen-kit'
import { LONGEST_TITLE } from './bill-rules'
import type { NewBillForm } from './use-bill-form'

const LONGEST_AMOUNT = 18

const SPLITS = [
  { key: 'equal', label: 'Equally' },
  { key: 'custom', label: 'Custom amounts' },
] as const

type Props = { uid: string; bill: NewBillForm }

/** What was paid, by whom and for whom. Its buttons stand in the sheet's foot. */
export function BillForm({ uid, bill }: Props) {
  const look = useNotebook()
  const { form, members, currency, change, busy } = bill
  const PersonRow = form.split === 'equal' ? EqualRow : CustomRow
  const nameOf = ({ id, displayName }: CircleMember) => (id === uid ? 'You' : displayName)
  return (
    <View style={styles.form}>
      <TextBox
        value={form.title}
        onChangeText={(title) => change({ title })}
        placeholder="What was it for? Dinner, tickets, a taxi"
        maxLength={LONGEST_TITLE}
        editable={!busy}
      />
      <View style={styles.amount}>
        {currency && (
          <Text aria-hidden style={face(look, 'bold', 20, { color: look.inkSoft, lineHeight: 26 })}>
            {currencyOf(currency).symbol}
          </Text>
        )}
        <TextBox
          value={form.amount}
          onChangeText={(amount) => change({ amount })}
          placeholder="What it came to"
          keyboardType="decimal-pad"
          maxLength={LONGEST_AMOUNT}
          editable={!busy}
          style={styles.grows}
        />
      </View>
      <CurrencyChoice bill={bill} />
      <View style={styles.part}>
        <Text style={kicker(look)}>Who paid</Text>
        <ChipRow>
          {members.map((member) => (
            <Chip
              key={member.id}
              oneLine
              label={nameOf(member)}
              selected={member.id === bill.payer}
              disabled={busy}
              onPress={() => change({ paidBy: member.id })}
            />
          ))}
        </ChipRow>
      </View>
      <View style={styles.part}>
        <Text style={kicker(look)}>Split</Text>
        <Segments
          label="Split"
          options={SPLITS}
          chosen={form.split}
          onChoose={(split) => change({ split })}
          disabled={busy}
        />
        <View>
          {members.map((member) => (
            <PersonRow key={member.id} bill={bill} id={member.id} name={nameOf(member)} />
          ))}
        </View>
      </View>
    </View>
  )
}

function CurrencyChoice({ bill: { currency, change, busy } }: { bill: NewBillForm }) {
  const look = useNotebook()
  const [chooses, setChooses] = useState(false)
  if (currency && !chooses) {
    return (
      <View style={styles.currency}>
        <Soft text={`In ${currencyOf(currency).name}`} />
        <LinkText label="Change" spoken="Change the currency" disabled={busy} onPress={() => setChooses(true)} />
      </View>
    )
  }
  return (
    <View style={styles.part}>
      <Text style={kicker(look)}>Currency</Text>
      <CurrencyChips
        value={currency}
        disabled={busy}
        onPick={(code) => {
          change({ currency: code })
          setChooses(false)
        }}
      />
    </View>
  )
}

type RowProps = { bill: NewBillForm; id: string; name: string }

function EqualRow({ bill: { picked, parts, currency, change, busy }, id, name }: RowProps) {
  const look = useNotebook()
  const isPicked = picked.includes(id)
  const part = parts.find(({ userId }) => userId === id)
  return (
    <Pressable
      role="checkbox"
      aria-label={name}
      aria-checked={isPicked}
      disabled={busy}
      onPress={() => {
        select()
        change({ picked: isPicked ? picked.filter((one) => one !== id) : [...picked, id] })
      }}
      style={({ pressed }) => [styles.row, pressed && styles.pressed]}
    >
      <TickMark size={24} state={isPicked ? 'done' : 'todo'} />
      <Text numberOfLines={1} style={face(look, 'medium', 15, styles.name)}>
        {name}
      </Text>
      {part && currency && (
        <Text style={face(look, 'semibold', 15, styles.number)}>{formatMoney(part.shareMinor, currency)}</Text>
      )}
    </Pressable>
  )
}

function CustomRow({ bill: { form, change, busy }, id, name }: RowProps) {
  const look = useNotebook()
  return (
    <View style={styles.row}>
      <Text numberOfLines={1} style={face(look, 'medium', 15, styles.name)}>
        {name}
      </Text>
      <TextBox
        aria-label={`${name}, their part`}
        value={form.typed[id] ?? ''}
        onChangeText={(text) => change({ typed: { ...form.typed, [id]: text } })}
        placeholder="0"
        keyboardType="decimal-pad"
        maxLength={LONGEST_AMOUNT}
        editable={!busy}
        style={styles.typed}
      />
    </View>
  )
}

/** What is still missing, and the way out. */
export const BillFormFoot = ({ bill: { sumLine, hint, bill, busy, save, close } }: { bill: NewBillForm }) => (
  <>
    {(sumLine || hint) && (
      <View aria-live="polite">
        {sumLine && <Soft text={sumLine} />}
        {hint && <Soft text={hint} />}
      </View>
    )}
    <ButtonRow>
      <QuietButton label="Cancel" disabled={busy} onPress={close} />
      <PrintedButton label="Save bill" loading={busy} disabled={!bill} onPress={() => void save()} />
    </ButtonRow>
  </>
)

const styles = StyleSheet.create({
  form: { gap: 14, paddingBottom: 18 },
  amount: { flexDirection: 'row', alignItems: 'center', gap: 10 },
  grows: { flex: 1 },
  currency: { flexDirection: 'row', alignItems: 'center', gap: 10 },
  part: { gap: 8 },
  row: { flexDirection: 'row', alignItems: 'center', gap: 12, minHeight: 48 },
  pressed: { opacity: 0.6 },
  name: { flex: 1, lineHeight: 21 },
  number: { lineHeight: 21, fontVariant: ['tabular-nums'] },
  typed: { width: 120, textAlign: 'right', fontVariant: ['tabular-nums'] },
})
