import { ask } from '@/core/data/answer'
import { backend } from '@/core/data/backend'

/** Asks staff for a second look at a decision: a pause, or an item that was removed or is held. */
export async function fileAppeal(targetType: string, targetId: string, body: string): Promise<boolean> {
  const { state } = await ask(
    backend.rpc('file_appeal', { _target_type: targetType, _target_id: targetId, _body: body }),
  )
  return state === 'ready'
}
