/*
 * Draws the countdown of the step that is next: a ring to press with the time in it, and links
 * below. It counts nothing itself, but derives from the `timer` it is given whether that is
 * unstarted, running, paused or up. The first press on the ring calls `start`, later ones
 * `pauseOrResume`. Once the time is up the ring takes no press, and only "Reset" and "Not today"
 * are left here.
 */
import { StyleSheet, View } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { CountdownRing } from '@/ui/motion-kit'
import { Pressable } from '@/ui/pressable'
import { LinkText } from '@/ui/screen-kit'
import type { StepTimer } from './use-step-timer'

/**
 * Needs whole seconds: 65 gives "1:05". Minutes don't turn into hours, so 5400 gives "90:00".
 */
const clock = (seconds: number) => `${Math.floor(seconds / 60)}:${String(seconds % 60).padStart(2, '0')}`

type Props = { minutes: number; timer: StepTimer; onNotToday: () => void }

/** The time of the step that is next: a tap on the ring starts, pauses and resumes it. */
export function StepTimerFace({ minutes, timer: { timer, start, pauseOrResume, reset }, onNotToday }: Props) {
  const look = useNotebook()
  const total = minutes * 60
  // Before the start the whole length is shown: 5 minutes are 300 seconds, or "5:00".
  const left = timer?.left ?? total
  const isUp = left === 0
  // The loose comparison covers both a timer that isn't there and one whose `endsAt` is null.
  const runs = timer?.endsAt != null
  // `isUp` has to be asked first: a timer that has run out has no `endsAt` either and would pass
  // for a paused one. It has no caption, as the ring then says "Time's up" itself.
  const [caption, label] = isUp
    ? [null, "Time's up"]
    : !timer
      ? ['Tap to start', `Start ${minutes} min timer`]
      : runs
        ? ['Tap to pause', 'Pause timer']
        : ['Tap to resume', 'Resume timer']
  return (
    <View style={styles.block}>
      <Pressable
        // The end of a double tap would stop what its beginning has started, and nobody looks once the phone lies there.
        once
        role="button"
        aria-label={label}
        aria-disabled={isUp}
        disabled={isUp}
        onPress={timer ? pauseOrResume : start}
        style={({ pressed }) => [styles.face, pressed && styles.pressed]}
      >
        <CountdownRing total={total} left={left} endsAt={timer?.endsAt ?? null} label={`${clock(left)} left`}>
          <Text
            numberOfLines={1}
            adjustsFontSizeToFit
            maxFontSizeMultiplier={1.2}
            style={face(look, 'bold', isUp ? 26 : 44, { ...styles.digits, lineHeight: isUp ? 32 : 52 })}
          >
            {isUp ? "Time's up" : clock(left)}
          </Text>
          {caption && (
            <Text
              aria-hidden
              maxFontSizeMultiplier={1.2}
              style={face(look, 'regular', 12.5, { color: look.inkSoft, lineHeight: 16 })}
            >
              {caption}
            </Text>
          )}
        </CountdownRing>
      </Pressable>
      <View style={styles.links}>
        {timer && !isUp && (
          <LinkText
            once
            tone="quiet"
            icon={runs ? 'pause-outline' : 'play-outline'}
            label={runs ? 'Pause' : 'Resume'}
            onPress={pauseOrResume}
          />
        )}
        {timer && <LinkText tone="quiet" icon="refresh-outline" label="Reset" onPress={reset} />}
        <LinkText tone="quiet" label="Not today" onPress={onNotToday} />
      </View>
    </View>
  )
}

const styles = StyleSheet.create({
  block: { alignItems: 'center', gap: 14, paddingTop: 14, paddingBottom: 4 },
  face: { borderRadius: 98 },
  pressed: { opacity: 0.8 },
  digits: { fontVariant: ['tabular-nums'], letterSpacing: -1 },
  links: { flexDirection: 'row', flexWrap: 'wrap', justifyContent: 'center', columnGap: 22, rowGap: 12 },
})
