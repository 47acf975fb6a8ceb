import { useState } from 'react'
import { StyleSheet } from 'react-native'
import { SAME_TRY_MS } from '@/core/data/tries'
import { useDraft } from '@/core/data/use-draft'
import { deleteOne } from '@/core/data/writes'
import { tellMeasured } from '@/core/day/measured'
import { isoDay } from '@/core/days'
import { uuidv4 } from '@/core/ids'
import { tickAndTell } from '@/features/circles/habit-ticks'
import { toast } from '@/ui/motion-kit'
import { Card, CardHead, Chip, QuietButton } from '@/ui/notebook-kit'
import { ChipRow, ErrorLine, Soft, useAction } from '@/ui/screen-kit'
import { removeSession, saveMinutes } from '../quick-log'

const MINUTES = [15, 30, 45, 60, 90]

/** The last press that nobody was told to be saved. The phone keeps it: an answer may get lost, and the screen be left. */
type Try = { id: string; minutes: number; at: number }
const NOTHING: { tried: Try | null } = { tried: null }

/** Keeps how long somebody trained, without a word about what. */
export function JustTheTime({ uid }: { uid: string }) {
  const action = useAction()
  const [minutes, setMinutes] = useState(30)
  const draft = useDraft(`wendlow:workout:draft:minutes:${uid}`, NOTHING)

  const choose = (next: number) => {
    setMinutes(next)
    action.say(null)
  }
  const keep = () => {
    const { tried } = draft.value
    const last = tried && Date.now() - tried.at <= SAME_TRY_MS ? tried : null
    const attempt = last?.minutes === minutes ? last : { id: uuidv4(), minutes, at: Date.now() }
    const at = new Date(attempt.at)
    const write = async () => {
      // Corrected after it was said not to be saved. If only the answer got lost, the first one would stand beside this.
      const gone = last && last !== attempt ? await deleteOne('activity_sessions', last.id) : null
      if (gone && gone.state !== 'ready') return gone
      draft.change({ tried: attempt })
      return saveMinutes(uid, minutes, 'gym', attempt.id, at)
    }
    void action.run('keep', write, {
      after: async () => {
        void draft.drop()
        void tickAndTell(uid, 'workout', isoDay(at))
        const ruled = (await tellMeasured(uid)) > 0
        const rule = ruled ? ' Your rule ticked a habit for today; undo it on the habit if that is wrong.' : ''
        const remove = removeSession(attempt.id)
        const undo = async () => {
          const problem = await remove()
          if (problem) throw new Error(problem)
        }
        toast.show({ text: `Kept on today's page: a ${minutes} minute workout.${rule}`, undo })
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
      <ErrorLine text={action.error} />
    </Card>
  )
}

const styles = StyleSheet.create({
  card: { gap: 12 },
  keep: { alignSelf: 'flex-start' },
})
