import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { parseWhole } from '@/core/numbers'
import { Card, CardHead, PrintedButton, QuietButton } from '@/ui/notebook-kit'
import { ErrorLine, Field, LinkText, useAction } from '@/ui/screen-kit'
import { saveProfile } from '../body-store'
import { formatLitres, parseWaterGoal } from '../tool-rules'

type Props = { uid: string; glassMl: number; goalMl: number }

/** How large the person's glass is, and how much they want to drink. */
export function WaterSettings({ uid, glassMl, goalMl }: Props) {
  const look = useNotebook()
  /** Null while it is closed. Only what was typed is saved: the rest may be newer from another phone. */
  const [typed, setTyped] = useState<{ glass?: string; goal?: string } | null>(null)
  const action = useAction({ form: `glass of ${uid}`, shown: typed !== null })
  const shown = { glass: String(glassMl), goal: String(Math.round(goalMl / 10) / 100), ...typed }

  if (!typed) {
    return (
      <Card>
        <CardHead title="Your glass and goal" />
        <Text style={face(look, 'regular', 14, { ...styles.line, color: look.inkSoft })}>
          A glass is {glassMl} ml, and your goal is {formatLitres(goalMl)} a day. Set them to what you really drink
          from.
        </Text>
        <QuietButton label="Change" onPress={() => setTyped({})} style={styles.button} />
      </Card>
    )
  }

  const type = (words: Partial<typeof typed>) => {
    setTyped({ ...typed, ...words })
    action.say(null)
  }
  const close = () => {
    setTyped(null)
    action.say(null)
  }
  const save = () => {
    const [glass, goal] = [parseWhole(shown.glass), parseWaterGoal(shown.goal)]
    if (glass === null || glass < 50 || glass > 1000) return action.say('A glass between 50 and 1,000 ml.')
    if (goal === null || goal < 250 || goal > 6000) return action.say('A goal between 0.25 and 6 litres.')
    const changed = {
      ...(typed.glass !== undefined && { glass_ml: glass }),
      ...(typed.goal !== undefined && { water_goal_ml: goal }),
    }
    void action.run('save', () => saveProfile(uid, changed), { close })
  }
  const editable = action.busy === null
  const box = { keyboardType: 'decimal-pad', maxLength: 5, editable, style: styles.field } as const
  return (
    <Card>
      <CardHead title="Your glass and goal" />
      <View style={styles.fields}>
        <Field {...box} label="Glass, ml" value={shown.glass} onChangeText={(glass) => type({ glass })} />
        <Field {...box} label="Goal, litres" value={shown.goal} onChangeText={(goal) => type({ goal })} />
      </View>
      <ErrorLine text={action.error} />
      <View style={styles.row}>
        <PrintedButton small label="Save" loading={action.busy !== null} onPress={save} />
        <LinkText tone="quiet" label="Cancel" disabled={action.busy !== null} onPress={close} style={styles.middle} />
      </View>
    </Card>
  )
}

const styles = StyleSheet.create({
  line: { lineHeight: 20 },
  button: { alignSelf: 'flex-start', marginTop: 12 },
  fields: { flexDirection: 'row', gap: 12 },
  field: { flex: 1 },
  row: { flexDirection: 'row', alignItems: 'center', gap: 16 },
  middle: { alignSelf: 'center' },
})
