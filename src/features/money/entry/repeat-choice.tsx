import { StyleSheet, View } from 'react-native'
import { CardHead, Chip } from '@/ui/notebook-kit'
import { ChipRow, Soft } from '@/ui/screen-kit'
import type { MoneyEntryRecord } from '../records'
import { ruleLine } from '../repeat-rules'
import { isLateInMonth, repeatWords, ruleFrom } from './entry-rules'
import type { EntryFormState } from './use-entry-form'

type Props = { entry: MoneyEntryRecord; form: Pick<EntryFormState, 'value' | 'rule' | 'rulesKnown' | 'change'> }

/** Whether something is paid again and again. */
export function RepeatChoice({ entry, form: { value, rule, rulesKnown, change } }: Props) {
  if (entry.recurringId) {
    return <Soft text={`Added from repeating spending${rule ? `: ${ruleLine(rule)}` : ''}`} />
  }
  const { repeat, localDate } = value
  const isLate = isLateInMonth(rule ?? ruleFrom(repeat === 'week' ? 'week' : 'month', localDate))
  return (
    <View>
      <CardHead title="Repeat this" />
      <View style={styles.column}>
        {rule ? (
          <View aria-live="polite">
            <Soft
              text={
                rule.pausedAt
                  ? `Paused: ${ruleLine(rule)}. You can resume or stop it in Money settings.`
                  : `Repeats: ${ruleLine(rule)}. You can pause or stop it in Money settings.`
              }
            />
          </View>
        ) : (
          <ChipRow>
            <Chip
              label="Doesn't repeat"
              selected={rulesKnown && repeat === 'none'}
              disabled={!rulesKnown}
              onPress={() => change({ repeat: 'none' })}
            />
            {(['month', 'week'] as const).map((every) => (
              <Chip
                key={every}
                label={repeatWords(every, localDate)}
                selected={repeat === every}
                disabled={!rulesKnown}
                onPress={() => change({ repeat: every })}
              />
            ))}
          </ChipRow>
        )}
        {!rule?.pausedAt && (
          <Soft
            size={13}
            text={`On the day, Money asks before adding it.${isLate ? ' In shorter months, it comes on the last day.' : ''}`}
          />
        )}
      </View>
    </View>
  )
}

const styles = StyleSheet.create({ column: { gap: 10 } })
