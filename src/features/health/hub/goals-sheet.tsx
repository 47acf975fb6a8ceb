import { useState } from 'react'
import { StyleSheet } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { parseWhole } from '@/core/numbers'
import { Sheet } from '@/ui/motion-kit'
import { PrintedButton } from '@/ui/notebook-kit'
import { Field, SheetTitle, useAction } from '@/ui/screen-kit'
import { hhmm, parseDuration } from '../health-rules'
import { type HealthGoals, saveGoals } from '../metrics-store'

type Props = { visible: boolean; goals: HealthGoals; uid: string; onClose: () => void }

const isBetween = (value: number | null, low: number, high: number): value is number =>
  value !== null && value >= low && value <= high

/** The steps and the sleep that somebody would like to have. */
export function GoalsSheet({ visible, goals, uid, onClose }: Props) {
  const look = useNotebook()
  const action = useAction()
  // Only what was typed is kept here: everything else follows the stored goals.
  const [typed, setTyped] = useState<{ steps?: string; sleep?: string }>({})
  const steps = typed.steps ?? String(goals.steps)
  const sleep = typed.sleep ?? hhmm(goals.sleepMin)
  const type = (words: typeof typed) => {
    setTyped({ ...typed, ...words })
    action.say(null)
  }

  const save = () => {
    const [wanted, minutes] = [parseWhole(steps), parseDuration(sleep)]
    if (!isBetween(wanted, 500, 100_000)) return action.say('A step goal between 500 and 100,000.')
    if (!isBetween(minutes, 180, 900)) return action.say('A sleep goal between 3 and 15 hours, like 8:00.')
    const changed = {
      ...(typed.steps !== undefined && { steps: wanted }),
      ...(typed.sleep !== undefined && { sleepMin: minutes }),
    }
    const write = async () => (await saveGoals(uid, changed)) === null
    const after = () => {
      setTyped({})
      onClose()
    }
    void action.run('save', write, { after })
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
        maxLength={7}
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
    </Sheet>
  )
}

const styles = StyleSheet.create({ about: { lineHeight: 20, marginTop: 8, marginBottom: 16 } })
