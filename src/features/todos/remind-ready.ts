import { hasAnswered } from '@/core/data/changed'
import { justLoaded } from '@/core/data/loads'
import { useLoad } from '@/core/data/use-load'
import { useUserId } from '@/core/session/session'
import { loadOpenTodos, openTodosKey } from './todos-store'

/** Whether the server has to-dos: it is asked until it has said yes, most often by Today. */
const todosAvailable = async (uid: string): Promise<boolean> =>
  hasAnswered('todos') || (await justLoaded(openTodosKey(uid), () => loadOpenTodos(uid, false))).state === 'ready'

/** Whether `RemindAtTimeSheet` can be offered. */
export function useRemindReady(): boolean {
  const uid = useUserId()
  return useLoad(uid ? `todos-available:${uid}` : null, () => todosAvailable(uid)).data === true
}
