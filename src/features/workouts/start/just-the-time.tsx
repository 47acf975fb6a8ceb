import { useRef, useState } from 'react'
import { StyleSheet } from 'react-native'
import { SAME_TRY_MS } from '@/core/data/tries'
import { deleteOne } from '@/core/data/writes'
import { tellMeasured } from '@/core/day/measured'
import { isoDay } from '@/core/days'
import { uuidv4 } from '@/core/ids'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { tickAndTell } from '@/features/circles/habit-ticks'
import { quickWorkout } from '@/features/health/quick-workout'
import { Card, CardHead, Chip, QuietButton } from '@/ui/notebook-kit'
import { ChipRow, ErrorLine, Soft, useAction } from '@/ui/screen-kit'

const MINUTES = [15, 30, 45, 60, 90]

type Attempt = { id: string; minutes: number; at: Date }

/** Keeps how long somebody trained, without a word about what. */
export function JustTheTime({ uid }: { uid: string }) {
  const look = useNotebook()
  const action = useAction()
  const [minutes, setMinutes] = useState(30)
  const [kept, setKept] = useState<string | null>(null)
  const pending = useRef<Attempt | null>(null)

  const choose = (next: number) => {
    setMinutes(next)
    setKept(null)
    action.say(null)
  }
  const keep = () => {
    setKept(null)
    const tried = pending.current
    const last = tried && Date.now() - tried.at.getTime() <= SAME_TRY_MS ? tried : null
    const attempt = last?.minutes === minutes ? last : { id: uuidv4(), minutes, at: new Date() }
    const write = async () => {
      // Corrected after it was said not to be saved. If only the answer got lost, the first one would stand beside this.
      const gone = last && last !== attempt ? await deleteOne('activity_sessions', last.id) : null
      if (gone && gone.state !== 'ready') return gone
      pending.current = attempt
      return quickWorkout(uid, minutes, 'gym', attempt.at, attempt.id)
    }
    void action.run('keep', write, {
      after: async () => {
        pending.current = null
        void tickAndTell(uid, 'workout', isoDay(attempt.at))
        const ruled = (await tellMeasured(uid)) > 0
        const rule = ruled ? ' Your rule ticked a habit for today; undo it on the habit if that is wrong.' : ''
        setKept(`Kept on today's page: a ${minutes} minute workout.${rule}`)
      },
    })
  }
  return (
    <Card style={styles.card}>
      <CardHead title="Just the time" />
      <Soft text="I worked out for" />
      <ChipRow>
        {MINUTES.map((one) => (
          <Chip key={one} label={`${one} min`} selected={one === minutes} onPress={() => choose(one)} />
        ))}
      </ChipRow>
      <QuietButton
        label={`Keep ${minutes} min on today`}
        saving={action.busy !== null}
        onPress={keep}
        style={styles.keep}
      />
      {kept && (
        <Text aria-live="polite" style={face(look, 'medium', 13.5, { color: look.green, lineHeight: 19 })}>
          {kept}
        </Text>
      )}
      <ErrorLine text={action.error} />
    </Card>
  )
}

const styles = StyleSheet.create({
  card: { gap: 12 },
  keep: { alignSelf: 'flex-start' },
})
