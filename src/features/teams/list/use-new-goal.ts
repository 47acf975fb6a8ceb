import { useEffect, useEffectEvent, useState } from 'react'
import { useDraft } from '@/core/data/use-draft'
import { useAction } from '@/ui/screen-kit'
import type { VisionCategory } from '../categories'
import { outcomeOf } from '../refusal'
import { createVision } from '../team-store'
import type { NewGoal } from './first-step-sheet'

const EMPTY = { title: '', description: '', category: 'custom' as VisionCategory, isPublic: false }
const FAILED = "Couldn't create the team goal. Check your connection and try again."

/** The form of a new team goal. It stays half filled while it is closed. */
export function useNewGoal(
  uid: string,
  mine: readonly Omit<NewGoal, 'isPublic'>[],
  onMade: (goal: NewGoal) => unknown,
) {
  const draft = useDraft(`wendlow:team-goal:draft:${uid}`, EMPTY)
  const action = useAction()
  const { value, restored } = draft
  const title = value.title.trim()

  const [tried, setTried] = useState(false)

  // An earlier answer got lost, but the goal was made and stands in the list: the next one is another.
  const isMade = restored && !tried && mine.some((goal) => goal.id === draft.idFor() && goal.title === title)
  const end = useEffectEvent(() => draft.drop())
  useEffect(() => {
    if (isMade) void end()
  }, [isMade])

  const create = () => {
    if (!title || !uid) return
    setTried(true)
    const made = { id: draft.idFor(), title, isPublic: value.isPublic }
    const send = async () => {
      const answer = await createVision(uid, { ...value, id: made.id })
      // What was typed after a lost answer may be another goal than the one that is made already.
      if (answer.state === 'ready') made.id = answer.value.id
      return outcomeOf(answer, FAILED)
    }
    void action.run('create', send, {
      after: async () => {
        await draft.drop()
        await onMade(made)
      },
    })
  }
  const change = (part: Partial<typeof EMPTY>) => {
    action.say(null)
    draft.change(part)
  }
  return {
    value,
    change,
    create,
    canCreate: title !== '',
    creating: action.busy !== null,
    error: action.error,
    clear: () => action.say(null),
  }
}

export type NewGoalForm = ReturnType<typeof useNewGoal>
