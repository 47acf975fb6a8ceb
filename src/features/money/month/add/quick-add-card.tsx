import { useNavigation } from 'expo-router'
import { useEffect, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { dayWord } from '@/core/days'
import { face, kicker, useNotebook } from '@/core/look/notebook'
import { Text, TextInput } from '@/core/look/text'
import { useFontScale } from '@/platform/text-size'
import { Gliding } from '@/ui/motion/gliding'
import { Card, CardHead } from '@/ui/notebook-kit'
import { Chip, ChipRow, ErrorLine, Segments, Soft } from '@/ui/screen-kit'
import { LoadError } from '@/ui/states'
import { useStill } from '@/ui/use-still'
import { currencyOf } from '../../amounts'
import { CATEGORIES, categoryIcon, type MoneyCategory } from '../../categories'
import { CategoryChips } from '../../category-chips'
import { DaySheet } from '../../day-sheet'
import type { MoneyOptions } from '../../records'
import { againPairs } from '../../totals'
import type { Amounts } from '../../use-amounts'
import { SavedLine } from './saved-line'
import { type Kind, type QuickAddProps, useQuickAdd } from './use-quick-add'

type Props = Omit<QuickAddProps, 'moneyIn'> & {
  options: MoneyOptions
  categoryOf: (key: string) => MoneyCategory
  amounts: Amounts
  /** A link has asked to write an amount. */
  opensField: boolean
  /** While what is due below it is settled. */
  isStill: boolean
}

const KINDS: { key: Kind; label: string }[] = [
  { key: 'spent', label: 'Spent' },
  { key: 'received', label: 'Received' },
]
const MOST_AGAIN = 6
/** As high as what is said of an entry, with its links. */
const SAVED = 48
/** The screen has come in by then, and the keyboard doesn't hold it up. */
const FOCUS_AFTER_MS = 350

/** An amount, then what it was for: two taps add an entry. */
export function QuickAddCard({ options, categoryOf, amounts, opensField, isStill, ...rest }: Props) {
  const { currency, today, month, field } = rest
  const look = useNotebook()
  const scale = useFontScale()
  const add = useQuickAdd({ ...rest, moneyIn: options.moneyIn })
  const busy = add.busy !== null
  const [picksDay, setPicksDay] = useState(false)
  const screen = useNavigation<{ setParams: (params: { add?: string }) => void }>()
  useEffect(() => {
    if (!opensField) return
    const timer = setTimeout(() => {
      field.current?.focus()
      // The address forgets it: the next evening's reminder asks for it again.
      screen.setParams({ add: undefined })
    }, FOCUS_AFTER_MS)
    return () => clearTimeout(timer)
  }, [opensField, field, screen])

  const own = month.categories.data?.state === 'ready' ? month.categories.data.value : []
  const offered = [
    ...CATEGORIES.filter(({ key }) => !options.hiddenBuiltins.includes(key)),
    ...own.filter(({ archived }) => !archived),
  ]
  const chosen = offered.find(({ key }) => key === add.category)
  const paid = againPairs(month.recent ?? [], currency, 20)
    .filter((pair) => offered.some(({ key }) => key === pair.category))
    .slice(0, MOST_AGAIN)
  const isTapped = add.busy !== null && /^(again|usual):/.test(add.busy)
  const again = useStill(paid, isTapped || isStill, currency)
  const usual = useStill(add.usual, isTapped, `${currency} ${add.category} ${add.kind} ${add.typed}`)
  const { symbol, name } = currencyOf(currency)

  return (
    <Card style={styles.card}>
      <CardHead title="Add what you spent" />
      <View style={styles.amount}>
        <Text aria-hidden style={face(look, 'bold', 24, { color: look.inkSoft })}>
          {symbol}
        </Text>
        <TextInput
          ref={field}
          aria-label={`Amount in ${name}`}
          keyboardType="decimal-pad"
          placeholder="0"
          placeholderTextColor={look.inkFaint}
          selectionColor={look.amber}
          maxLength={16}
          editable={!busy}
          value={add.amount}
          onChangeText={add.type}
          onSubmitEditing={() => chosen && add.typed && add.pick(chosen.key)}
          style={face(look, 'heavy', 34, { ...styles.digits, borderBottomColor: look.lineStrong })}
        />
      </View>
      {/* It has its room before: the next amount may be tapped already. */}
      <View style={{ minHeight: SAVED * scale }}>
        {add.saved ? (
          <SavedLine
            saved={add.saved}
            category={categoryOf(add.saved.entry.category)}
            today={today}
            amounts={amounts}
          />
        ) : (
          <Soft text="Type how much, then tap what it was for." />
        )}
      </View>
      {options.moneyIn && (
        <Segments
          label="Spent or received"
          options={KINDS}
          chosen={add.kind}
          disabled={busy}
          onChoose={(kind) => add.set({ kind })}
        />
      )}
      <View style={styles.head}>
        <Text style={[kicker(look), styles.question]}>What was it for?</Text>
        <Chip
          small
          opens
          label={dayWord(add.day, today)}
          spoken={`Change the day, ${dayWord(add.day, today)}`}
          selected={add.day !== today}
          disabled={busy}
          onPress={() => setPicksDay(true)}
        />
      </View>
      <CategoryChips
        categories={offered}
        value={chosen?.key ?? null}
        saving={add.busy}
        disabled={busy}
        onPick={add.pick}
      />
      {month.categories.failed && !month.categories.data && (
        <LoadError compact title="Your categories didn't load" onRetry={month.categories.reload} />
      )}
      {chosen && usual.length > 0 && (
        <Gliding style={styles.group}>
          <Text aria-live="polite" style={kicker(look)}>{`Your usual for ${chosen.label}`}</Text>
          <ChipRow>
            {usual.map(({ amountMinor }) => (
              <Chip
                key={amountMinor}
                once
                label={amounts.write(amountMinor, currency)}
                spoken={amounts.masked ? 'Show amounts' : undefined}
                saving={add.busy === `usual:${chosen.key}|${amountMinor}`}
                disabled={busy}
                onPress={amounts.masked ? amounts.reveal : () => add.addUsual('usual', chosen.key, amountMinor)}
              />
            ))}
          </ChipRow>
        </Gliding>
      )}
      {chosen && usual.length === 0 && !busy && !add.hint && !add.error && (
        <Soft text={`Type how much, then tap ${chosen.label} to add it.`} />
      )}
      {again.length > 0 && (
        <Gliding style={styles.group}>
          <Text style={kicker(look)}>Again</Text>
          <ChipRow>
            {again.map(({ category, amountMinor }) => {
              const { label, emoji } = categoryOf(category)
              const icon = categoryIcon(category)
              const amount = amounts.write(amountMinor, currency)
              return (
                <Chip
                  key={`${category}|${amountMinor}`}
                  once
                  icon={icon ?? undefined}
                  label={icon ? amount : `${emoji} ${amount}`}
                  spoken={amounts.masked ? 'Show amounts' : `${label}, ${amount}`}
                  saving={add.busy === `again:${category}|${amountMinor}`}
                  disabled={busy}
                  onPress={amounts.masked ? amounts.reveal : () => add.addUsual('again', category, amountMinor)}
                />
              )
            })}
          </ChipRow>
        </Gliding>
      )}
      {add.hint && (
        <Gliding aria-live="polite">
          <Soft text={add.hint} />
        </Gliding>
      )}
      <ErrorLine text={add.error} />
      <DaySheet
        visible={picksDay}
        day={add.day}
        today={today}
        onDay={(day) => add.set({ day: day < today ? day : null })}
        onClose={() => setPicksDay(false)}
      />
    </Card>
  )
}

const styles = StyleSheet.create({
  card: { gap: 14 },
  amount: { flexDirection: 'row', alignItems: 'center', gap: 10 },
  digits: { flex: 1, minHeight: 52, paddingVertical: 2, borderBottomWidth: 1, fontVariant: ['tabular-nums'] },
  head: { flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between', gap: 12 },
  question: { flexShrink: 1 },
  group: { gap: 8 },
})
