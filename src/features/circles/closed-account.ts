import { ask } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { useLoad } from '@/core/data/use-load'
import { useUserId } from '@/core/session/session'

/** Whether only pen friends and circles read what somebody shares; null while that isn't known. */
export function useClosedAccount(): boolean | null {
  const uid = useUserId()
  const own = useLoad(
    uid ? `closed:${uid}` : null,
    () => ask(backend.from('users').select('is_private').eq('id', uid).single()),
    ['users'],
  )
  return own.data?.state === 'ready' ? own.data.value.is_private === true : null
}
