import { ActivityIndicator, StyleSheet, View } from 'react-native'
import Animated from 'react-native-reanimated'
import { kicker, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import type { TodayFacts } from '@/core/places'
import { rise } from '@/ui/motion-kit'
import { Chip, Rule, TodayCard } from '@/ui/notebook-kit'
import { opening } from '@/ui/screen/open-path'
import { ErrorLine, go, LinkText, ScrollRow, Soft } from '@/ui/screen-kit'
import { categoryFor } from '../categories'
import { CategoryChips } from '../category-chips'
import { Hideable } from '../hideable'
import { type Amounts, useAmounts } from '../use-amounts'
import { useSpend } from './use-spend'

/** Cards stand closer together on Today, and so does what is in them. */
const EDGE = 12

const typeAmount = () => go('/money?add=1')

/** Writes down in two taps what was paid. It shows once Money is set up. */
export function TodayMoney({ uid, date }: TodayFacts) {
  const spend = useSpend(uid, date)
  const amounts = useAmounts(spend?.hidesAmounts ?? true)
  if (!spend) return null
  const { category, adding } = spend
  const busy = adding.busy !== null
  return (
    <Animated.View entering={rise()}>
      <TodayCard title="Spent something?" onPress={opening('/money')}>
        <CategoryChips
          edge={EDGE}
          categories={spend.offered}
          value={category?.key ?? null}
          disabled={busy}
          onPick={(key) => spend.pick(key) || typeAmount()}
        />
        {category && spend.usual.length > 0 && (
          <Animated.View key={category.key} entering={rise()} style={styles.usual}>
            <UsualFor label={category.label} />
            <ScrollRow edge={EDGE}>
              {spend.usual.map(({ amountMinor, currency }) => {
                const isSaving = adding.busy === `${category.key}|${amountMinor}`
                return (
                  <Chip
                    key={amountMinor}
                    once
                    label={amounts.write(amountMinor, currency)}
                    saving={isSaving}
                    disabled={busy && !isSaving}
                    // Nobody pays an amount that they can't see.
                    onPress={() => (amounts.masked ? amounts.reveal() : void spend.pay(amountMinor))}
                  />
                )
              })}
              <Chip label="Other amount" disabled={busy} onPress={typeAmount} />
            </ScrollRow>
          </Animated.View>
        )}
        <ErrorLine text={adding.error} />
        {spend.last && <Last spend={spend} last={spend.last} amounts={amounts} />}
      </TodayCard>
    </Animated.View>
  )
}

const UsualFor = ({ label }: { label: string }) => (
  <Text aria-live="polite" style={kicker(useNotebook())}>{`Your usual for ${label}`}</Text>
)

type Spend = NonNullable<ReturnType<typeof useSpend>>
type LastProps = { spend: Spend; last: NonNullable<Spend['last']>; amounts: Amounts }

/** What was added just now, with the way back. */
function Last({ spend: { own, undo, isUndoing, undoError }, last: { entry, undone }, amounts }: LastProps) {
  const look = useNotebook()
  const addMore = opening(`/money-entry?id=${encodeURIComponent(entry.id)}`)
  const what = `${amounts.write(entry.amountMinor, entry.currency)} for ${categoryFor(entry.category, own).label}`
  return (
    <Animated.View entering={rise()} aria-live="polite">
      <Rule />
      {undone ? (
        <Soft text="Taken back." />
      ) : (
        <>
          <Hideable amounts={amounts}>
            <Soft text={`Added ${what}.`} />
          </Hideable>
          <View style={styles.ways}>
            {addMore && <LinkText label="Add a note or receipt" onPress={addMore} />}
            {isUndoing ? (
              <ActivityIndicator size="small" color={look.inkSoft} />
            ) : (
              <LinkText tone="quiet" label="Undo" onPress={() => void undo(what)} />
            )}
          </View>
          <ErrorLine text={undoError} />
        </>
      )}
    </Animated.View>
  )
}

const styles = StyleSheet.create({
  usual: { gap: 4, marginTop: 8 },
  ways: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: 18, marginTop: 8 },
})
