import { ask } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { uuidv4 } from '@/core/ids'
import type { habitRows } from './onboarding-rules'

export async function addFirstHabits(rows: ReturnType<typeof habitRows>): Promise<boolean> {
  const named = rows.map((row) => ({ ...row, id: uuidv4() }))
  const add = () => ask(backend.from('habits').insert(named))
  const first = await add()
  if (first.state !== 'failed' || first.why !== 'offline') return first.state === 'ready'
  // Where only the answer got lost, they are there already.
  const second = await add()
  return second.state === 'ready' || (second.state === 'failed' && second.why === 'taken')
}
