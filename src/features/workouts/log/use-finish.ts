import { useNavigation } from 'expo-router'
import { useState } from 'react'
import { tellMeasured } from '@/core/day/measured'
import { tickAndTell } from '@/features/circles/habit-ticks'
import { showDialog } from '@/platform/dialog'
import { goBack } from '@/ui/screen-kit'
import { isWorkSet, savableWithGhosts } from '../set-rules'
import type { WorkoutLog } from './workout-log'
import { NOTHING_YET } from './workout-state'

/** A workout that is shorter was written down afterwards, and one that is longer forgotten. */
const SHORTEST_MS = 600_000
const LONGEST_MS = 600 * 60_000

/** The end of a workout: its questions, the save, and what follows from it. */
export function useFinish(log: WorkoutLog) {
  const navigation = useNavigation()
  /** How long the workout has been open while its length is asked for. */
  const [asking, setAsking] = useState<'short' | 'long' | null>(null)

  const save = async (minutes: number | null) => {
    setAsking(null)
    if (!(await log.finish(minutes))) return
    const leave = () => {
      // Whoever has left already isn't led away from where they are.
      if (navigation.isFocused()) goBack('/')
      else log.visit()
      void tickAndTell(log.uid, 'workout')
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
    const { sent, ended, startedAt } = log.state()
    const open = Date.now() - startedAt
    if (sent === 'session' || ended || (open >= SHORTEST_MS && open <= LONGEST_MS)) return save(null)
    setAsking(open < SHORTEST_MS ? 'short' : 'long')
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
