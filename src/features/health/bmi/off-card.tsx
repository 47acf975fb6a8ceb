import { useState } from 'react'
import { StyleSheet } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { ButtonRow } from '@/ui/foot'
import { Sheet } from '@/ui/motion-kit'
import { Card, CardHead, PrintedButton, QuietButton } from '@/ui/notebook-kit'
import { ErrorLine, SheetTitle, useAction } from '@/ui/screen-kit'
import { saveProfile } from '../body-store'

/** Says what the number is before anybody sees theirs, and asks each time whether they are grown up. */
export function OffCard({ uid, reload }: { uid: string; reload: () => Promise<void> }) {
  const look = useNotebook()
  const action = useAction()
  // The answer about age is held nowhere; only show_bmi is saved.
  const [asks, setAsks] = useState(false)
  // While saving, this also makes the sheet's onClose do nothing, so the sheet stays up until show
  // closes it.
  const busy = action.busy !== null
  // Serves both the card and the sheet. The card's paragraph takes the top margin away again
  // through styles.first, which wins by standing later in the array.
  const line = face(look, 'regular', 14, { color: look.inkSoft, lineHeight: 20, marginTop: 8 })

  const show = async () => {
    await action.run('show', () => saveProfile(uid, { show_bmi: true }), { after: reload })
    // Closes the sheet after a failed save too, since the ErrorLine is on the card and not in the
    // sheet.
    setAsks(false)
  }
  return (
    <Card>
      <CardHead title="Off" />
      <Text style={[line, styles.first]}>
        BMI is your weight divided by your height squared. It is a rough screening number. On its own it says nothing
        about your health, your fitness or your worth, so it stays off unless you want it.
      </Text>
      <PrintedButton
        label={busy ? 'Saving' : 'Show me my BMI'}
        disabled={busy}
        onPress={() => {
          action.say(null)
          setAsks(true)
        }}
        style={styles.button}
      />
      <ErrorLine text={action.error} />
      <Sheet
        visible={asks}
        onClose={() => !busy && setAsks(false)}
        foot={
          <ButtonRow>
            <QuietButton label="Not now" disabled={busy} onPress={() => setAsks(false)} />
            <PrintedButton label="I am 18 or over" loading={busy} onPress={show} />
          </ButtonRow>
        }
      >
        <SheetTitle text="BMI is made for adults" />
        <Text style={line}>
          For anyone under 18, doctors read BMI against age charts, so this number would not mean the same thing.
        </Text>
      </Sheet>
    </Card>
  )
}

const styles = StyleSheet.create({
  first: { marginTop: 0 },
  button: { marginTop: 14 },
})
