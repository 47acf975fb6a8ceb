import { type Answer, ask } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { changed } from '@/core/data/changed'
import { surely } from '@/core/data/last-press'
import { type Saved, saved } from '../saved'

/** `answer` is null while it is sealed: until one has answered oneself, the server only says who did. */
export type CirclePromptAnswer = { userId: string; answer: string | null }

/** A day's answers, the first one first. */
export async function loadAnswers(circleId: string, day: string): Promise<Answer<CirclePromptAnswer[]>> {
  const rows = backend
    .from('circle_prompt_answers')
    .select('user_id, answer')
    .match({ circle_id: circleId, date: day })
    .order('created_at')
  const found = await ask(rows)
  if (found.state !== 'ready') return found
  return { state: 'ready', value: found.value.map(({ user_id, answer }) => ({ userId: user_id as string, answer })) }
}

const NOT_SAVED = 'Your answer did not save. Check your connection and try again.'
/** Other words were sent after one whose answer got lost: they are gone, and the person must hear why. */
export const TAKEN = 'Your first answer is there already.'

export async function saveAnswer(uid: string, circleId: string, day: string, text: string): Promise<Saved> {
  const answer = text.trim()
  const added = await surely(`circle answer ${circleId} ${day}`, () =>
    ask(backend.from('circle_prompt_answers').insert({ circle_id: circleId, date: day, user_id: uid, answer })),
  )
  if (added.state !== 'failed' || added.why !== 'taken') return saved(added, NOT_SAVED)
  // The answer to an earlier try got lost, or another phone was quicker.
  const found = await loadAnswers(circleId, day)
  const mine = found.state === 'ready' && found.value.find(({ userId }) => userId === uid)
  // Nobody was told of that one. From now on the card shows it: there is no other to give.
  if (mine) changed('circle_prompt_answers')
  return mine && mine.answer === answer ? { ok: true } : saved(added, NOT_SAVED, { taken: TAKEN })
}
