import { StyleSheet } from 'react-native'
import { useDraft } from '@/core/data/use-draft'
import { lastDone } from '@/core/date-words'
import { tellMeasured } from '@/core/day/measured'
import { useOpenedDay } from '@/core/day/use-opened-day'
import { useToday } from '@/core/day/use-today'
import { dayWindow } from '@/core/days'
import { tellAndTick } from '@/features/circles/habit-ticks'
import { quickWorkout } from '@/features/health/quick-workout'
import { useShutsForm } from '@/ui/fields-shut'
import { Card, CardHead, Chip, QuietButton } from '@/ui/notebook-kit'
import { ChipRow, ErrorLine, Soft, useAction } from '@/ui/screen-kit'
import { removeSession } from '../quick-log'

const MINUTES = [15, 30, 45, 60, 90]

const USUAL = { minutes: 30 }

/** Keeps how long somebody trained on the day on which the page was opened, without a word about what. */
export function JustTheTime({ uid }: { uid: string }) {
  const day = useOpenedDay()
  const page = lastDone(day, useToday())
  const key = `wendlow:workout:draft:minutes:${uid}`
  const action = useAction({ form: key })
  const draft = useDraft(key, USUAL, 'activity_sessions', null)
  const { minutes } = draft.value
  useShutsForm(action.busy !== null)

  const choose = (next: number) => {
    draft.change({ minutes: next })
    action.say(null)
  }
  const keep = () => {
    const at = new Date(Math.min(Date.now(), Date.parse(dayWindow(day).to) - 1000))
    let sessionId = ''
    const write = async () => {
      const saved = await draft.save((_, id) => quickWorkout(uid, minutes, 'gym', id, at))
      if (saved.state === 'ready') sessionId = saved.value.id
      return saved
    }
    void action.run('keep', write, {
      after: async () => {
        const ruled = (await tellMeasured(uid)) > 0
        const rule = ruled ? ` Your rule ticked a habit for ${page}; undo it on the habit if that is wrong.` : ''
        const undo = () => removeSession(sessionId)
        void tellAndTick(
          uid,
          { text: `Kept on ${page}'s page: a ${minutes} minute workout.${rule}`, undo },
          'workout',
          day,
        )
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
        label={`Keep ${minutes} min on ${page}`}
        saving={action.busy !== null}
        onPress={keep}
        style={styles.keep}
      />
      <ErrorLine text={action.error} />
    </Card>
  )
}

const styles = StyleSheet.create({
  card: { gap: 12 },
  keep: { alignSelf: 'flex-start' },
})
