import { type Answer, ask, mapAnswer } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { surely } from '@/core/data/last-press'
import { isMissingSchema } from '@/core/data/missing-growth'

/** The weeks whose letters somebody has opened. */
export async function loadOpens(planId: string, uid: string): Promise<Answer<number[]>> {
  const read = backend.from('program_letter_opens').select('week').match({ plan_id: planId, user_id: uid })
  const found = await ask(read, isMissingSchema)
  return mapAnswer(found, (value) => value.map(({ week }) => week))
}

/** Another phone may have opened it already. */
export async function markOpened(planId: string, uid: string, week: number): Promise<boolean> {
  const row = { plan_id: planId, user_id: uid, week }
  const answer = await surely(`letter ${planId} ${week}`, () => ask(backend.from('program_letter_opens').insert(row)))
  return answer.state === 'ready' || (answer.state === 'failed' && answer.why === 'taken')
}
