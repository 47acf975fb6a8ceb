import { StyleSheet } from 'react-native'
import { cutText } from '@/core/cut-text'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { useT } from '@/core/look/texts'
import { habitEmoji } from '@/features/habits/looks'
import { tap } from '@/ui/haptics'
import { Icon } from '@/ui/icon'
import { Gliding, rise } from '@/ui/motion-kit'
import { Card, QuietButton, SwitchRow } from '@/ui/notebook-kit'
import { Pressable } from '@/ui/pressable'
import { Soft, TextBox } from '@/ui/screen-kit'
import { type FormHabit, habitsOf, MAX, templateOf, withoutHabit } from './form-rules'
import { Part } from './part'
import type { NewPlanState } from './use-new-plan'

/** The habits that the plan begins with. Each tick of theirs is a step of it. */
export function HabitsPart({ state: { form, change, addHabit } }: { state: NewPlanState }) {
  const tr = useT()
  const add = () => {
    if (!form.habit.trim()) return
    tap()
    addHabit()
  }
  return (
    <Card>
      <Part label={tr('plans.field.habits')}>
        <Soft size={13} text={tr('plans.field.habitsHint')} />
        {!!templateOf(form)?.daily.length && (
          <SwitchRow
            title={tr('plans.asHabits')}
            line={tr(form.asHabits ? 'plans.asHabits.on' : 'plans.asHabits.off')}
            value={form.asHabits}
            onChange={(asHabits) => {
              tap()
              change({ asHabits })
            }}
          />
        )}
        {habitsOf(form).map((habit, at) => (
          <HabitLine key={habit.key} habit={habit} place={at} onRemove={() => change(withoutHabit(form, habit.key))} />
        ))}
        <Gliding style={styles.row}>
          <TextBox
            placeholder={tr('plans.addHabitPlaceholder')}
            maxLength={MAX.habit}
            value={form.habit}
            onChangeText={(habit) => change({ habit: cutText(habit, MAX.habit) })}
            onSubmitEditing={add}
            submitBehavior="submit"
            returnKeyType="done"
            style={styles.fills}
          />
          <QuietButton label={tr('plans.add')} disabled={!form.habit.trim()} onPress={addHabit} />
        </Gliding>
      </Part>
    </Card>
  )
}

type LineProps = { habit: FormHabit; place: number; onRemove: () => void }

function HabitLine({ habit: { name, icon }, place, onRemove }: LineProps) {
  const look = useNotebook()
  const tr = useT()
  return (
    <Gliding entering={rise(place)} style={styles.row}>
      <Text aria-hidden style={styles.emoji}>
        {habitEmoji(icon)}
      </Text>
      <Text numberOfLines={3} style={face(look, 'medium', 15, { ...styles.fills, lineHeight: 20 })}>
        {name}
      </Text>
      <Pressable
        role="button"
        aria-label={tr('plans.a11y.removeHabit', { name })}
        hitSlop={4}
        onPress={() => {
          tap()
          onRemove()
        }}
        style={styles.remove}
      >
        <Icon name="close" size={18} color={look.inkFaint} />
      </Pressable>
    </Gliding>
  )
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: 10 },
  emoji: { fontSize: 18, lineHeight: 24 },
  fills: { flex: 1 },
  remove: { width: 36, height: 36, alignItems: 'center', justifyContent: 'center', borderRadius: 10 },
})
