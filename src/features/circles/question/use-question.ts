import { useCallback, useEffect, useEffectEvent, useState } from 'react'
import { useDraft } from '@/core/data/use-draft'
import { useToday } from '@/core/day/use-today'
import { shiftDay } from '@/core/days'
import { useUserId } from '@/core/session/session'
import { useVisit } from '@/core/use-visit'
import { toast } from '@/ui/motion-kit'
import { useAction } from '@/ui/screen-kit'
import { useCircleLoad } from '../use-circle-load'
import { loadAnswers, saveAnswer } from './answers-store'

const NOTHING = { day: '', text: '' }

export const answerKey = (uid: string, circleId: string) => `wendlow:circle:draft:answer:${uid}:${circleId}`

/**
 * The question of the day with its answers. Words belong to the question under which they were begun: past midnight the card
 * stays on its day until they are sent and the others' were read.
 */
export function useQuestion(circleId: string) {
  const uid = useUserId()
  const today = useToday()
  const key = answerKey(uid, circleId)
  const draft = useDraft(key, NOTHING)
  /** The day that was answered just now. */
  const [answered, setAnswered] = useState<string | null>(null)
  useVisit(useCallback(() => () => setAnswered(null), []))

  const { value, drop } = draft
  // The day before is still open to whoever is late, and no other.
  const isTooLate = value.text.trim() !== '' && value.day < shiftDay(today, -1)
  const begun = value.text.trim() && !isTooLate ? value.day : null
  const day = begun ?? answered ?? today
  const text = value.day === day ? value.text : ''

  const answers = useCircleLoad(circleId, `answers:${day}`, () => loadAnswers(circleId, day), [
    'circle_prompt_answers',
    'blocks',
  ])
  const rows = answers.data?.state === 'ready' ? answers.data.value : null
  const mine = rows?.find(({ userId }) => userId === uid)

  const action = useAction({ form: key })
  const { busy } = action
  // Answered from another phone meanwhile, or by an earlier press.
  const isOver = mine !== undefined && begun === day && busy === null
  const isStored = isOver && mine.answer === value.text.trim()
  useEffect(() => {
    if (isStored) void drop()
  }, [isStored, drop])

  const submit = () =>
    action.run('answer', () => saveAnswer(uid, circleId, day, text), {
      after: async () => {
        setAnswered(day)
        await answers.reload()
        await drop(value)
      },
    })
  const letGo = (back = value) => {
    action.say(null)
    void drop()
    toast.show({ text: 'What you wrote is deleted.', undo: () => draft.change(back) })
  }
  const toToday = () => {
    setAnswered(null)
    if (begun) letGo()
  }
  // Its question is closed. Taken back, the words stand under today's, to be used there or copied.
  const letGoLate = useEffectEvent(() => letGo({ day: today, text: value.text }))
  useEffect(() => {
    if (isTooLate) letGoLate()
  }, [isTooLate])
  return {
    uid,
    day,
    isLate: day !== today,
    toToday,
    rows,
    isMine: mine !== undefined,
    /** What was written here beside the answer that stands: it can only be read and copied. */
    left: isOver && !isStored ? value.text : null,
    // An old list would ask again for the answer that was given just now.
    failed: answers.failed && (!rows || (answered === day && !mine)),
    reload: answers.reload,
    text,
    change: (next: string) => {
      draft.change({ day, text: next })
      action.say(null)
    },
    submit,
    busy: busy !== null,
    error: action.error,
  }
}
