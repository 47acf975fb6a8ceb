/*
 * Lists the repeating items with a way to pause, resume or stop each of them. One action serves
 * the whole list with the rule's id as its key, so a single save runs at a time and its error
 * lands under the right row. After a write the loaded rules are changed on the spot through one
 * helper, and the rows are drawn from those. Until the rules are ready, a spinner or an error with
 * a retry stands in their place.
 */
import { ActivityIndicator, StyleSheet, View } from 'react-native'
import { withValue } from '@/core/data/answer'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { showDialog } from '@/platform/dialog'
import { Rule } from '@/ui/notebook-kit'
import { ErrorLine, LinkText, Soft, useAction } from '@/ui/screen-kit'
import { LoadError } from '@/ui/states'
import type { MoneyCategory } from '../../categories'
import { CategoryMark } from '../../category-mark'
import { Hideable } from '../../hideable'
import type { MoneyRule } from '../../records'
import { ruleLine } from '../../repeat-rules'
import { setRecurringPaused, stopRecurring } from '../../repeat-store'
import type { Amounts } from '../../use-amounts'
import { ruleName } from '../rule-name'
import type { Month } from '../use-month'

type Props = { rules: Month['rules']; categoryOf: (key: string) => MoneyCategory; amounts: Amounts }

/** What repeats: it can be paused and stopped here. It begins on an entry. */
export function RuleList({ rules, categoryOf, amounts }: Props) {
  // Both hooks have to stay above the early returns below, or their number would change once the
  // rules have loaded.
  const look = useNotebook()
  const action = useAction({ form: 'money rules' })
  // Everything that isn't ready ends here, so the code below can rely on a value.
  if (rules.data?.state !== 'ready') {
    return rules.loading ? (
      <ActivityIndicator aria-label="Loading" color={look.inkSoft} />
    ) : (
      <LoadError compact title="Couldn't load repeating spending" onRetry={rules.reload} />
    )
  }
  const all = rules.data.value.rules
  if (all.length === 0) return <Soft text="Nothing repeats yet. On an entry, choose Repeat this." />

  // The rules sit inside a larger value: only the list is replaced, and whatever else the answer
  // holds is kept.
  const show = (update: (all: MoneyRule[]) => MoneyRule[]) =>
    rules.change((data) => withValue(data, (now) => ({ ...now, rules: update(now.rules) })))
  const failed = "That didn't save. Try again."
  // The row, the dialog's title and the spoken labels all take the name from here, so they can't
  // differ.
  const nameOf = (rule: MoneyRule) => amounts.words(ruleName(rule, categoryOf))
  // A rule with a pausedAt is resumed, one without is paused.
  const pause = ({ id, pausedAt }: MoneyRule) =>
    action.run(id, () => setRecurringPaused(id, !pausedAt), {
      failed,
      // The time put in is this device's own, which does for the row: its paused look depends only
      // on pausedAt being null or not.
      after: () =>
        show((now) =>
          now.map((rule) =>
            rule.id === id ? { ...rule, pausedAt: pausedAt ? null : new Date().toISOString() } : rule,
          ),
        ),
    })
  // Pausing can be undone with the same link, but a stopped rule leaves the list, so this asks
  // first and writes nothing until Stop is pressed.
  const stop = (rule: MoneyRule) =>
    showDialog({
      title: `Stop repeating ${nameOf(rule)}?`,
      message: 'Entries already added stay.',
      buttons: [
        { text: 'Keep it', style: 'cancel' },
        {
          text: 'Stop',
          style: 'destructive',
          onPress: () =>
            void action.run(rule.id, () => stopRecurring(rule.id), {
              failed,
              // Filters the list as it is by then, not as it was when the dialog opened.
              after: () => show((now) => now.filter(({ id }) => id !== rule.id)),
            }),
        },
      ],
    })
  return all.map((rule, place) => {
    const paused = rule.pausedAt !== null
    // True while any rule is being saved, so the links of the other rows wait too.
    const busy = action.busy !== null
    const words = face(look, 'semibold', 15, { lineHeight: 21, color: paused ? look.inkFaint : look.ink })
    return (
      <View key={rule.id}>
        {place > 0 && <Rule />}
        <Hideable amounts={amounts}>
          <View style={styles.row}>
            <CategoryMark category={categoryOf(rule.category)} style={paused && styles.paused} />
            <Text numberOfLines={1} style={[styles.name, words]}>
              {nameOf(rule)}
            </Text>
            <Text style={words}>{amounts.write(rule.amountMinor, rule.currency)}</Text>
          </View>
        </Hideable>
        <Soft size={13} text={`${ruleLine(rule)}${paused ? ' · Paused' : ''}`} style={styles.indented} />
        <View style={[styles.indented, styles.actions]}>
          {action.busy === rule.id ? (
            <Soft size={13} text="Saving" />
          ) : (
            <>
              <LinkText
                tone="quiet"
                label={paused ? 'Resume' : 'Pause'}
                spoken={`${paused ? 'Resume' : 'Pause'} ${nameOf(rule)}`}
                disabled={busy}
                onPress={() => pause(rule)}
              />
              <LinkText
                tone="quiet"
                label="Stop"
                spoken={`Stop ${nameOf(rule)}`}
                disabled={busy}
                onPress={() => stop(rule)}
              />
            </>
          )}
        </View>
        <ErrorLine text={action.errorAt === rule.id ? action.error : null} />
      </View>
    )
  })
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: 10 },
  name: { flex: 1 },
  paused: { opacity: 0.5 },
  // Under the name, past the picture.
  indented: { marginLeft: 33 },
  actions: { flexDirection: 'row', gap: 22, marginTop: 8, marginBottom: 4 },
})
