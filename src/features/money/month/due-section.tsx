import { StyleSheet, View } from 'react-native'
import { within } from '@/core/cut-text'
import { type Answer, withValue } from '@/core/data/answer'
import { changed } from '@/core/data/changed'
import { monthOf, shortDay } from '@/core/days'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { toast } from '@/ui/motion-kit'
import { Card, CardHead, QuietButton } from '@/ui/notebook-kit'
import { LinkText, RowError, Soft, useAction } from '@/ui/screen-kit'
import { StillRows } from '@/ui/still-rows'
import type { MoneyCategory } from '../categories'
import { CategoryMark } from '../category-mark'
import { Hideable } from '../hideable'
import { type DueItem, dueItems } from '../repeat-rules'
import { addFromRule, skipRule } from '../repeat-store'
import type { Amounts } from '../use-amounts'
import { monthWord } from './month-figures'
import { ruleName } from './rule-name'
import type { Month } from './use-month'

type Props = {
  uid: string
  today: string
  month: Month
  categoryOf: (key: string) => MoneyCategory
  amounts: Amounts
  onSettle: () => void
}

/** What repeats and fell due in the last days: each waits until it is added or let go. */
export function DueSection({ uid, today, month, categoryOf, amounts, onSettle }: Props) {
  const { rules, latest, place } = month
  const known = rules.data?.state === 'ready' ? rules.data.value : null
  const items = known && latest ? dueItems(known.rules, latest, known.skips, today) : []
  const nameOf = ({ rule }: DueItem) => amounts.words(ruleName(rule, categoryOf))

  const add = async (item: DueItem) => {
    const { rule, date } = item
    onSettle()
    const added = await addFromRule(uid, rule, date)
    if (added.state !== 'ready') return added
    place(added.value)
    const time = rule.every === 'month' ? ` for ${monthWord(monthOf(date))}` : ''
    toast.show({ text: `Added ${nameOf(item)}${time}.` })
    return added
  }
  const skip = async ({ rule, date }: DueItem) => {
    onSettle()
    const skipped = await skipRule(uid, rule.id, date)
    const withSkip = { recurringId: rule.id, localDate: date }
    if (skipped.state === 'ready') {
      rules.change((data) => withValue(data, (now) => ({ ...now, skips: [...now.skips, withSkip] })))
    }
    return skipped
  }
  return (
    <StillRows>
      {items.map((item) => (
        <DueCard
          key={`${item.rule.id} ${item.date}`}
          item={item}
          today={today}
          category={categoryOf(item.rule.category)}
          name={nameOf(item)}
          amounts={amounts}
          onAdd={() => add(item)}
          onSkip={() => skip(item)}
        />
      ))}
      {items.length > 0 && (
        <Soft
          size={13}
          text="Repeating spending waits for your tap. Nothing is added on its own."
          style={styles.line}
        />
      )}
    </StillRows>
  )
}

type CardProps = {
  item: DueItem
  today: string
  category: MoneyCategory
  name: string
  amounts: Amounts
  onAdd: () => Promise<Answer<unknown>>
  onSkip: () => Promise<Answer<unknown>>
}

function DueCard({ item: { rule, date }, today, category, name, amounts, onAdd, onSkip }: CardProps) {
  const look = useNotebook()
  // Each card has its own: several are settled one right after another, and who comes back can't let go what is being added.
  const { busy, error, run } = useAction({ form: `due ${rule.id} ${date}` })
  const settle = async (key: 'add' | 'skip', write: CardProps['onAdd']) => {
    if (await run(key, write, { failed: "That didn't save. Try again." })) return
    // It may be settled all the same: who lets go what was added would find it among their spending.
    changed('money_entries', 'money_recurring_skips')
  }
  return (
    <Card style={styles.card}>
      <CardHead title={date === today ? 'Due today' : `Due ${shortDay(date)}`} />
      <Hideable amounts={amounts}>
        <View style={styles.row}>
          <CategoryMark category={category} />
          <Text style={face(look, 'semibold', 16, { ...styles.name, lineHeight: 22 })}>
            {`${within(name)}, ${amounts.write(rule.amountMinor, rule.currency)}`}
          </Text>
        </View>
      </Hideable>
      <View style={styles.buttons}>
        <QuietButton
          label={busy === 'add' ? 'Adding…' : 'Add it'}
          spoken={busy === 'add' ? undefined : `Add it: ${name}`}
          disabled={busy !== null}
          onPress={() => settle('add', onAdd)}
        />
        <LinkText
          tone="quiet"
          label={busy === 'skip' ? 'Saving' : 'Not this time'}
          spoken={busy === 'skip' ? undefined : `Not this time: ${name}`}
          disabled={busy !== null}
          onPress={() => settle('skip', onSkip)}
          style={styles.link}
        />
      </View>
      <RowError text={error} />
    </Card>
  )
}

const styles = StyleSheet.create({
  line: { marginBottom: 14 },
  card: { gap: 12 },
  row: { flexDirection: 'row', alignItems: 'center', gap: 10 },
  name: { flex: 1 },
  link: { alignSelf: 'center' },
  buttons: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', columnGap: 18, rowGap: 10 },
})
