import { StyleSheet, View } from 'react-native'
import { Chip, ChipRow, ErrorLine, LinkText, Soft } from '@/ui/screen-kit'
import type { useRunChoices } from './use-run-choices'
import type { useRunningNote } from './use-running-note'

type Props = {
  choices: ReturnType<typeof useRunChoices>
  /** A step of today's has minutes, and the one that is next. */
  timed: boolean
  nextTimed: boolean
}

/** How the phone behaves while somebody goes through today's steps. */
export function RunOptions({ choices, timed, nextTimed }: Props) {
  return (
    <View style={styles.block}>
      <ChipRow>
        <Chip
          icon="phone-portrait-outline"
          label="Keep screen on"
          selected={choices.keepOn}
          onPress={choices.toggleKeepOn}
        />
        {timed && (
          <Chip
            icon="notifications-outline"
            label="Chime at the end"
            selected={choices.chime}
            onPress={choices.toggleChime}
          />
        )}
      </ChipRow>
      {timed && choices.chime && <Soft style={styles.hint} text="It plays even when the phone is on silent." />}
      <ErrorLine text={choices.error} />
      {nextTimed && (
        <Soft
          style={styles.hint}
          text="Put the phone down. If notifications are on, one says when the timer ends. Nothing moves on by itself: you tick when you are ready."
        />
      )}
    </View>
  )
}

/** Offers to keep the step in sight while somebody is in another app. */
export function RunningNoteLine({ note }: { note: ReturnType<typeof useRunningNote> }) {
  return (
    <View style={styles.block}>
      <Soft
        style={styles.hint}
        text={
          note.isOn
            ? 'Your step waits in notifications when you switch away. It can show on your lock screen.'
            : 'Keep your step in notifications when you switch away? It can show on your lock screen.'
        }
      />
      <LinkText label={note.isOn ? 'Turn off' : 'Turn on'} onPress={note.toggle} />
      <ErrorLine text={note.error} />
    </View>
  )
}

const styles = StyleSheet.create({
  block: { gap: 8, marginBottom: 16 },
  hint: { fontSize: 12.5, lineHeight: 17 },
})
