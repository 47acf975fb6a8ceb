import { useNavigation } from 'expo-router'
import { useState } from 'react'
import { tellMeasured } from '@/core/day/measured'
import { tickAndTell } from '@/features/circles/habit-ticks'
import { showDialog } from '@/platform/dialog'
import { toast } from '@/ui/motion-kit'
import { goBack } from '@/ui/screen-kit'
import { SENT_LATER } from '../finished'
import { greyLeft, isWorkSet, savableWithGhosts } from '../set-rules'
import { doubtfulLength } from './workout-draft'
import type { WorkoutLog } from './workout-log'
import { NOTHING_YET } from './workout-state'

const KEPT = 'The workout is not saved yet. It is kept on this phone.'
const UNKEPT = "The workout is not saved, and this phone can't keep it right now. Open Workout and tap Finish again."

/** The end of a workout: its questions, the save, and what follows from it. */
export function useFinish(log: WorkoutLog) {
  const navigation = useNavigation()
  /** Why its length is asked for. */
  const [asking, setAsking] = useState<ReturnType<typeof doubtfulLength>>(null)

  /** Whoever has left already isn't led away from where they are, nor who has asked for the next workout. */
  const end = () => (navigation.isFocused() && !log.goesOn() ? goBack('/') : log.visit())

  const save = async (minutes: number | null) => {
    setAsking(null)
    const saved = await log.finish(minutes)
    if (saved === 'failed' || saved === 'unkept') {
      // Whoever has left already doesn't see what the screen says.
      if (!navigation.isFocused()) toast.show({ text: saved === 'unkept' ? UNKEPT : KEPT, ms: 5000 })
      return
    }
    if (saved === 'later') {
      toast.show({ text: `The workout ${SENT_LATER}`, ms: 5000 })
      return end()
    }
    // Stored after midnight, it is still the evening's.
    const day = log.state().ended?.day
    const leave = () => {
      end()
      void tickAndTell(log.uid, 'workout', day)
    }
    if ((await tellMeasured(log.uid)) === 0) return leave()
    showDialog({
      title: 'Ticked by your rule',
      message: 'Your rule ticked a habit for today. Undo it on the habit if that is wrong.',
      buttons: [{ text: 'OK', onPress: leave }],
      mustAnswer: true,
    })
  }

  const ask = () => {
    const doubt = doubtfulLength(log.state(), Date.now())
    if (doubt === null) return save(null)
    setAsking(doubt)
  }

  const press = () => {
    const { entries, skipped, asPlanned, finishing } = log.state()
    if (finishing) return
    const planned = entries.filter(({ key }) => !skipped.includes(key))
    const counted = (count: typeof greyLeft) => planned.reduce((sum, { sets, ghost }) => sum + count(sets, ghost), 0)
    const saveAll = () => {
      log.fillAll()
      void ask()
    }
    if (entries.some(({ sets }) => sets.some(isWorkSet))) {
      const left = counted(greyLeft)
      if (left === 0) return ask()
      return showDialog({
        title: left === 1 ? '1 set is not ticked' : `${left} sets are not ticked`,
        message: `Save ${left === 1 ? 'it' : 'them'} too?`,
        buttons: [
          { text: 'Let me tick', style: 'cancel' },
          { text: `Leave ${left === 1 ? 'it' : 'them'} out`, onPress: () => void ask() },
          { text: 'Save all', onPress: saveAll },
        ],
      })
    }
    const count = counted(savableWithGhosts)
    if (count === 0) return log.say(NOTHING_YET)
    showDialog({
      title: 'You did not tick any sets',
      message: `Save all ${count} as ${asPlanned ? 'planned' : 'last time'}?`,
      buttons: [
        { text: 'Let me tick', style: 'cancel' },
        { text: `Save all ${count}`, onPress: saveAll },
      ],
    })
  }
  return { press, asking, choose: save, drop: () => setAsking(null) }
}
