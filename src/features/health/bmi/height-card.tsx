/*
 * Edits the stored height and can switch BMI off. Typed text goes through parseHeight to
 * saveProfile, then reload is awaited and the box goes back to showing the cm prop. Saving and
 * hiding share one action, so while either runs the text box and both buttons are locked.
 */
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { Card, CardHead, PrintedButton, QuietButton } from '@/ui/notebook-kit'
import { TextBox } from '@/ui/screen/text-box'
import { ErrorLine, useAction } from '@/ui/screen-kit'
import { saveProfile } from '../body-store'
import { parseHeight } from '../tool-rules'

const UNREAD = "Type your height in centimetres, like 172, or feet and inches, like 5'8."

type Props = { uid: string; cm: number | null; reload: () => Promise<void> }

export function HeightCard({ uid, cm, reload }: Props) {
  const action = useAction({ form: `height of ${uid}` })
  /** Null until somebody types: then the height is the stored one. */
  const [typed, setTyped] = useState<string | null>(null)
  // An emptied box is '' and not null, so it stays empty instead of falling back to the stored
  // height. With cm 172 and nothing typed it shows "172".
  const text = typed ?? (cm === null ? '' : String(cm))

  const save = () => {
    const height = parseHeight(text)
    // UNREAD is returned just as saveProfile returns the words of a failed save, so text that
    // can't be read writes nothing.
    const write = () => (height === null ? UNREAD : saveProfile(uid, { height_cm: height }))
    const after = async () => {
      // Reload comes first: with typed cleared earlier, the box would show the old height until
      // the new cm came in.
      await reload()
      setTyped(null)
    }
    void action.run('height', write, { after })
  }
  return (
    <Card>
      <CardHead title="Height" />
      <TextBox
        aria-label="Height"
        value={text}
        editable={action.busy === null}
        placeholder="172 or 5'8"
        keyboardType="numbers-and-punctuation"
        maxLength={12}
        onChangeText={(next) => {
          setTyped(next)
          action.say(null)
        }}
        onSubmitEditing={save}
      />
      <View style={styles.row}>
        <PrintedButton
          small
          label="Save height"
          loading={action.busy === 'height'}
          disabled={action.busy !== null}
          onPress={save}
          style={styles.middle}
        />
        <QuietButton
          label="Hide BMI"
          disabled={action.busy !== null}
          onPress={() => void action.run('hide', () => saveProfile(uid, { show_bmi: false }), { after: reload })}
        />
      </View>
      <ErrorLine text={action.error} />
    </Card>
  )
}

const styles = StyleSheet.create({
  middle: { alignSelf: 'center' },
  row: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: 12, marginTop: 14, marginBottom: 4 },
})
