import { StyleSheet } from 'react-native'
import { useChanges } from '@/core/data/use-changes'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { parseWhole } from '@/core/numbers'
import { Sheet } from '@/ui/motion-kit'
import { PrintedButton } from '@/ui/notebook-kit'
import { Field, OtherVersion, SheetTitle, useAction } from '@/ui/screen-kit'
import { hhmm, parseDuration } from '../health-rules'
import { type HealthGoals, saveGoals } from '../metrics-store'

type Props = { visible: boolean; goals: HealthGoals; uid: string; onClose: () => void }

const isBetween = (value: number | null, low: number, high: number): value is number =>
  value !== null && value >= low && value <= high

/** The steps and the sleep that somebody would like to have. */
export function GoalsSheet({ visible, goals, uid, onClose }: Props) {
  const look = useNotebook()
  const key = `wendlow:health:goals:draft:${uid}`
  const action = useAction({ form: key, shown: visible })
  const form = useChanges(key, {
    steps: String(goals.steps),
    sleep: hhmm(goals.sleepMin),
  })
  const { steps, sleep } = form.value
  const type = (words: Partial<typeof form.value>) => {
    form.change(words)
    action.say(null)
  }

  const save = () => {
    const [wanted, minutes] = [parseWhole(steps), parseDuration(sleep)]
    if (!isBetween(wanted, 500, 100_000)) return action.say('A step goal between 500 and 100,000.')
    if (!isBetween(minutes, 180, 900)) return action.say('A sleep goal between 3 and 15 hours, like 8:00.')
    const goalsOf = (words: Partial<typeof form.value>) => ({
      ...(words.steps !== undefined && { steps: parseWhole(words.steps) ?? undefined }),
      ...(words.sleep !== undefined && { sleepMin: parseDuration(words.sleep) ?? undefined }),
    })
    const write = () => form.save((changes, seen) => saveGoals(uid, goalsOf(changes), seen.map(goalsOf)))
    void action.run('save', write, { close: onClose })
  }

  return (
    <Sheet
      visible={visible}
      onClose={() => action.busy === null && onClose()}
      error={action.error}
      foot={<PrintedButton label="Save goals" loading={action.busy !== null} onPress={save} />}
    >
      <SheetTitle text="Your goals" />
      <Text style={face(look, 'regular', 14, { ...styles.about, color: look.inkSoft })}>
        Something to walk toward, not a debt. Set them where they feel right for you.
      </Text>
      <Field
        label="Steps a day"
        value={steps}
        keyboardType="number-pad"
        maxLength={8}
        onChangeText={(text) => type({ steps: text })}
      />
      <Field
        label="Sleep a night"
        value={sleep}
        placeholder="8:00"
        keyboardType="numbers-and-punctuation"
        maxLength={6}
        onChangeText={(text) => type({ sleep: text })}
      />
      <OtherVersion form={form} action={action} says={{ steps: 'Steps a day', sleep: 'Sleep a night' }} />
    </Sheet>
  )
}

const styles = StyleSheet.create({ about: { lineHeight: 20, marginTop: 8, marginBottom: 16 } })
