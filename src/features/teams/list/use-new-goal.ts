import { useEffect, useEffectEvent, useState } from 'react'
import { useDraft } from '@/core/data/use-draft'
import { useAction } from '@/ui/screen-kit'
import type { VisionCategory } from '../categories'
import { outcomeOf } from '../refusal'
import { createVision } from '../team-store'
import type { NewGoal } from './first-step-sheet'

const EMPTY = { title: '', description: '', category: 'custom' as VisionCategory, isPublic: false }
const TOO_MANY_OPEN = 'You have 20 open goals. Complete one first, or make this one private.'
const FAILED = "Couldn't create the team goal. Check your connection and try again."

/** The form of a new team goal. It stays half filled while it is closed. */
export function useNewGoal(
  uid: string,
  mine: readonly (typeof EMPTY & { id: string })[],
  onMade: () => void,
  onOpen: (goal: NewGoal) => unknown,
) {
  const draft = useDraft(`wendlow:team-goal:draft:${uid}`, EMPTY)
  const action = useAction()
  const { value, restored } = draft
  const title = value.title.trim()

  const [tried, setTried] = useState(false)

  // An earlier answer got lost, but the goal was made and stands in the list as it is here: the next one is another.
  const isMade =
    (restored || tried) &&
    action.busy === null &&
    mine.some(
      (goal) =>
        goal.id === draft.idFor() &&
        goal.title === title &&
        goal.description === value.description.trim() &&
        goal.category === value.category &&
        goal.isPublic === value.isPublic,
    )
  const end = useEffectEvent(() => {
    action.say(null)
    setTried(false)
    return draft.drop()
  })
  useEffect(() => {
    if (isMade) void end()
  }, [isMade])

  const create = () => {
    if (!title || !uid) return
    setTried(true)
    const made = { id: draft.idFor(), title, isPublic: value.isPublic }
    const send = async () => {
      const answer = await createVision(uid, { ...value, id: made.id })
      return outcomeOf(
        answer,
        answer.state === 'failed' && answer.message === 'open_goals:limit' ? TOO_MANY_OPEN : FAILED,
      )
    }
    void action.run('create', send, {
      after: async () => {
        setTried(false)
        await draft.drop()
        onMade()
      },
      open: () => onOpen(made),
    })
  }
  const change = (part: Partial<typeof EMPTY>) => {
    action.say(null)
    draft.change(part)
  }
  /** Takes a title from elsewhere: that is another goal than what was tried here before. */
  const propose = (proposed: string) => {
    if (proposed === value.title) return
    change({ title: proposed })
    void draft.drop(value)
  }
  return {
    value,
    ready: draft.ready,
    change,
    propose,
    create,
    canCreate: title !== '',
    creating: action.busy !== null,
    error: action.error,
    clear: () => action.say(null),
  }
}

export type NewGoalForm = ReturnType<typeof useNewGoal>
