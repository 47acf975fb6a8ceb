import { StyleSheet } from 'react-native'
import { showDialog } from '@/platform/dialog'
import { Card, CardHead, QuietButton } from '@/ui/notebook-kit'
import { ErrorLine, useAction } from '@/ui/screen-kit'
import { resumeCopies, stopCopies } from '../metrics-store'
import { Line } from './pieces'

type Props = { uid: string; keeps: boolean; reload: () => Promise<void> }

/** Whether the app keeps what the phone's health records say. */
export function CopiesCard({ uid, keeps, reload }: Props) {
  const action = useAction()
  const change = (key: 'stop' | 'resume') =>
    action.run(key, async () => (await (key === 'stop' ? stopCopies : resumeCopies)(uid)) === null, {
      failed: 'Not done. Check your connection and try again.',
      after: reload,
    })
  /** Only the answer got lost: what wasn't done stands there done. */
  const hasArrived = action.errorAt === (keeps ? 'resume' : 'stop')
  const stop = () =>
    showDialog({
      title: 'Stop keeping copies?',
      message:
        'Wendlow deletes the copies of your Health Connect numbers it keeps and stops making new ones. Numbers you typed stay. Health Connect itself keeps everything it has.',
      buttons: [
        { text: 'Keep them', style: 'cancel' },
        { text: 'Stop and delete', style: 'destructive', onPress: () => void change('stop') },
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
        onPress={keeps ? stop : () => void change('resume')}
        style={styles.button}
      />
      <ErrorLine text={hasArrived ? null : action.error} />
    </Card>
  )
}

const styles = StyleSheet.create({ button: { alignSelf: 'flex-start', marginTop: 14 } })
