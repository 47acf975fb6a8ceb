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
export function useNewGoal(uid: string, isOpen: boolean, onMade: () => void, onOpen: (goal: NewGoal) => unknown) {
  const key = `wendlow:team-goal:draft:${uid}`
  const action = useAction({ form: key, shown: isOpen, close: () => isOpen && onMade() })
  const lead = (made: NewGoal, send: Parameters<typeof action.run>[1]) =>
    void action.run('create', send, { close: onMade, open: () => onOpen(made) })
  const draft = useDraft(key, EMPTY, 'team_visions', ({ words, id, isAwaited }) => {
    action.say(null)
    // Its answer got lost: it goes on as after any other save.
    if (isAwaited && isOpen) lead({ ...words, id }, () => ({ ok: true }))
  })
  const { value } = draft
  const title = value.title.trim()

  const create = () => {
    if (!title || !uid) return
    const made = { id: '', title, isPublic: value.isPublic }
    const send = async () => {
      const answer = await draft.save((words, id) => createVision(uid, { ...words, id }))
      if (answer.state === 'ready') made.id = answer.value.id
      return outcomeOf(
        answer,
        answer.state === 'failed' && answer.message === 'open_goals:limit' ? TOO_MANY_OPEN : FAILED,
      )
    }
    lead(made, send)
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
