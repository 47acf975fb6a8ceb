import { StyleSheet, View } from 'react-native'
import { shiftDay } from '@/core/days'
import { type Action, ErrorLine, LinkText, Note, Soft } from '@/ui/screen-kit'
import { setLighterUntil, setWelcomedFor } from '../routine-flags'
import { lighterSteps, type Routine, stepsForDay } from '../routine-rules'

type Props = {
  uid: string
  /** The last active day. */
  day: string
  today: string
  routines: readonly Routine[]
  action: Action
  onClose: () => void
}

/** After some missed days: no counting of them, but an easier way in. */
export function WelcomeBack({ uid, day, today, routines, action, onClose }: Props) {
  const hasLighter = routines.some(({ steps }) => lighterSteps(stepsForDay(steps, today)) !== null)
  const close = () => {
    void setWelcomedFor(uid, day)
    onClose()
  }
  if (!hasLighter) {
    return (
      <Note title="Welcome back" onDismiss={close}>
        <Soft text="Pick up wherever you like." />
      </Note>
    )
  }
  // Today and the next two.
  const takeLighter = () =>
    action.run('welcome', () => setLighterUntil(uid, shiftDay(today, 2)), {
      failed: "That didn't save. Try again.",
      close,
    })
  return (
    <Note title="Welcome back">
      <Soft text="Want the lighter version for the next three days?" />
      <View style={styles.links}>
        <LinkText label="Yes, lighter for three days" disabled={action.busy !== null} onPress={takeLighter} />
        <LinkText label="No thanks" tone="quiet" onPress={close} />
      </View>
      <ErrorLine text={action.errorAt === 'welcome' ? action.error : null} />
    </Note>
  )
}

const styles = StyleSheet.create({
  links: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', columnGap: 18, rowGap: 10, marginTop: 6 },
})
