import { StyleSheet, View } from 'react-native'
import Animated from 'react-native-reanimated'
import { dateWords } from '@/core/date-words'
import { shiftDay } from '@/core/days'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { rise } from '@/ui/motion-kit'
import { Card, CardHead, Chip, PrintedButton, QuietButton, Rule } from '@/ui/notebook-kit'
import { ChipRow, DayMover, ErrorLine, Field, LinkText, OtherVersion, Soft } from '@/ui/screen-kit'
import { confirmAction, LoadError } from '@/ui/states'
import { AmountField } from '../amount-field'
import { PAID_WITH } from '../categories'
import type { useCategories } from '../categories-store'
import { CategoryChips } from '../category-chips'
import { categoriesFor, paidWithFor } from './entry-rules'
import { ReceiptCard } from './receipt-card'
import { RepeatChoice } from './repeat-choice'
import { type Opened, useEntryForm } from './use-entry-form'

/** An entry with all that can be changed of it. */
export function EntryFields({ categories, ...opened }: Opened & { categories: ReturnType<typeof useCategories> }) {
  const { uid, entry, today, onReload } = opened
  const look = useNotebook()
  const own = categories.data?.state === 'ready' ? categories.data.value : []
  const form = useEntryForm(opened)
  const { value, change, action } = form
  const errorAt = (key: string) => (action.errorAt === key ? action.error : null)
  const busy = action.busy !== null
  const isSpent = entry.kind === 'spent'
  const yesterday = shiftDay(today, -1)

  return (
    <>
      {form.resumed && (
        <View style={styles.resumed}>
          <Soft text="Picked up where you left off." style={styles.words} />
          <LinkText label="Start over" disabled={busy} onPress={form.startOver} />
        </View>
      )}
      <Animated.View entering={rise()}>
        <Card>
          <AmountField
            value={value.amount}
            onChangeText={(amount) => change({ amount })}
            currency={entry.currency}
            error={errorAt('amount')}
          />
          <CardHead title="What was it for?" />
          <View>
            <CategoryChips
              categories={categoriesFor(own, [entry.category, value.category])}
              value={value.category}
              onPick={(category) => change({ category })}
            />
          </View>
          {categories.failed && categories.data === null && (
            <View style={styles.below}>
              <LoadError compact title="Your own categories didn't load this time" onRetry={categories.reload} />
            </View>
          )}
        </Card>
      </Animated.View>
      <Animated.View entering={rise(1)}>
        <Card>
          <CardHead title="When" />
          <ChipRow>
            {[
              { label: 'Today', day: today },
              { label: 'Yesterday', day: yesterday },
            ].map(({ label, day }) => (
              <Chip
                key={label}
                label={label}
                selected={value.localDate === day}
                onPress={() => change({ localDate: day })}
              />
            ))}
          </ChipRow>
          <View style={styles.below}>
            <DayMover value={value.localDate} max={today} onChange={(localDate) => change({ localDate })} />
          </View>
        </Card>
      </Animated.View>
      {isSpent && (
        <Animated.View entering={rise(2)}>
          <Card>
            <CardHead title="Paid with" />
            <ChipRow>
              {paidWithFor(entry.currency, value.paidWith).map(({ key, label }) => (
                <Chip
                  key={key}
                  label={label}
                  selected={value.paidWith === key}
                  onPress={() => change({ paidWith: value.paidWith === key ? null : key })}
                />
              ))}
            </ChipRow>
            <Rule />
            <RepeatChoice entry={entry} form={form} />
          </Card>
        </Animated.View>
      )}
      <Animated.View entering={rise(2)}>
        <Card>
          <Field
            label="Note"
            placeholder="A word about it, if you like"
            multiline
            maxLength={280}
            value={value.note}
            onChangeText={(note) => change({ note })}
            style={styles.last}
          />
        </Card>
      </Animated.View>
      <OtherVersion
        form={form.form}
        action={action}
        says={{
          amount: (amount) => `${amount} ${entry.currency}`,
          category: (key) => categoriesFor(own, [key]).find((one) => one.key === key)?.label ?? 'Other',
          localDate: (day) => dateWords(day, 'shortDay'),
          paidWith: (key) => `Paid with: ${PAID_WITH.find((one) => one.key === key)?.label ?? 'nothing said'}`,
          note: true,
        }}
      />
      <PrintedButton
        wide
        label="Save"
        icon="checkmark"
        loading={action.busy === 'save'}
        disabled={!form.ready || value.amount.trim() === '' || busy}
        onPress={() => void form.save()}
      />
      <View aria-live="polite" style={styles.outcome}>
        {form.saved && <Text style={face(look, 'medium', 13.5, { color: look.green, lineHeight: 19 })}>Saved.</Text>}
        <ErrorLine text={errorAt('save')} />
      </View>
      <ReceiptCard uid={uid} entry={entry} unsaved={form.receipt} action={action} onReload={onReload} />
      <Rule />
      <QuietButton
        tone="danger"
        label={action.busy === 'delete' ? 'Deleting…' : 'Delete this entry'}
        disabled={busy}
        onPress={() =>
          confirmAction('Delete this entry?', 'It is gone for good, receipt and all.', 'Delete', () => {
            void form.remove()
          })
        }
        style={styles.delete}
      />
      <ErrorLine text={errorAt('delete')} />
    </>
  )
}

const styles = StyleSheet.create({
  resumed: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: 10, marginBottom: 14 },
  words: { flexShrink: 1 },
  below: { marginTop: 12 },
  last: { marginBottom: 0 },
  outcome: { minHeight: 37, paddingVertical: 9 },
  delete: { alignSelf: 'flex-start', marginTop: 6, marginBottom: 8 },
})
