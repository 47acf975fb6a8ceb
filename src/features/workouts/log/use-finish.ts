import { useNavigation } from 'expo-router'
import { useState } from 'react'
import { tellMeasured } from '@/core/day/measured'
import { tickAndTell } from '@/features/circles/habit-ticks'
import { showDialog } from '@/platform/dialog'
import { toast } from '@/ui/motion-kit'
import { goBack } from '@/ui/screen-kit'
import { isWorkSet, savableWithGhosts } from '../set-rules'
import { doubtfulLength } from './workout-draft'
import type { WorkoutLog } from './workout-log'
import { NOTHING_YET } from './workout-state'

/** The end of a workout: its questions, the save, and what follows from it. */
export function useFinish(log: WorkoutLog) {
  const navigation = useNavigation()
  /** Why its length is asked for. */
  const [asking, setAsking] = useState<ReturnType<typeof doubtfulLength>>(null)

  const save = async (minutes: number | null) => {
    setAsking(null)
    if (!(await log.finish(minutes))) {
      // Whoever has left already doesn't see what the screen says.
      if (!navigation.isFocused())
        toast.show({ text: 'The workout is not saved yet. It is kept on this phone.', ms: 5000 })
      return
    }
    // Stored after midnight, it is still the evening's.
    const day = log.state().ended?.day
    const leave = () => {
      // Whoever has left already isn't led away from where they are.
      if (navigation.isFocused()) goBack('/')
      else log.visit()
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
    if (entries.some(({ sets }) => sets.some(isWorkSet))) return ask()
    const count = entries
      .filter(({ key }) => !skipped.includes(key))
      .reduce((sum, { sets, ghost }) => sum + savableWithGhosts(sets, ghost), 0)
    if (count === 0) return log.say(NOTHING_YET)
    const saveAll = () => {
      log.fillAll()
      void ask()
    }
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
