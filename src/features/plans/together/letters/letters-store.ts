import { type Answer, ask, mapAnswer } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { isMissingSchema } from '@/core/data/missing-growth'

/** The weeks whose letters somebody has opened. */
export async function loadOpens(planId: string, uid: string): Promise<Answer<number[]>> {
  const read = backend.from('program_letter_opens').select('week').match({ plan_id: planId, user_id: uid })
  const found = await ask(read, isMissingSchema)
  return mapAnswer(found, (value) => value.map(({ week }) => week))
}

/** Another phone may have opened it already. */
export async function markOpened(planId: string, uid: string, week: number): Promise<boolean> {
  const answer = await ask(backend.from('program_letter_opens').insert({ plan_id: planId, user_id: uid, week }))
  return answer.state === 'ready' || (answer.state === 'failed' && answer.why === 'taken')
}
