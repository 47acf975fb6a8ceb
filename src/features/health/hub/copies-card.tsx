import { StyleSheet } from 'react-native'
import { showDialog } from '@/platform/dialog'
import { Card, CardHead, QuietButton } from '@/ui/notebook-kit'
import { ErrorLine, useAction } from '@/ui/screen-kit'
import { resumeCopies, stopCopies } from '../metrics-store'
import { Line } from './pieces'

/** Whether the app keeps what the phone's health records say. */
export function CopiesCard({ uid, keeps }: { uid: string; keeps: boolean }) {
  const action = useAction()
  const change = (write: typeof stopCopies) =>
    action.run('copies', async () => (await write(uid)) === null, {
      failed: 'Not done. Check your connection and try again.',
    })
  const stop = () =>
    showDialog({
      title: 'Stop keeping copies?',
      message:
        'Wendlow deletes the copies of your Health Connect numbers it keeps and stops making new ones. Numbers you typed stay. Health Connect itself keeps everything it has.',
      buttons: [
        { text: 'Keep them', style: 'cancel' },
        { text: 'Stop and delete', style: 'destructive', onPress: () => void change(stopCopies) },
      ],
    })
  const label = keeps ? 'Stop and delete the copies' : 'Keep copies again'
  return (
    <Card>
      <CardHead title="What Wendlow keeps" />
      <Line
        first
        text={
          keeps
            ? "A private copy of each day's Health Connect numbers, so your history and your journal's days keep them. Only you can see it."
            : 'No copies. Health Connect numbers show here while you look, and are not kept by Wendlow.'
        }
      />
      <QuietButton
        label={action.busy ? 'Working' : label}
        disabled={action.busy !== null}
        onPress={keeps ? stop : () => void change(resumeCopies)}
        style={styles.button}
      />
      <ErrorLine text={action.error} />
    </Card>
  )
}

const styles = StyleSheet.create({ button: { alignSelf: 'flex-start', marginTop: 14 } })
