import { ask } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { hasAnswered } from '@/core/data/changed'
import { useLoad } from '@/core/data/use-load'

let ready = false

/** Whether the server's to-dos can be about something: it is asked until it has said yes. */
async function todosAvailable(): Promise<boolean> {
  ready ||=
    hasAnswered('todos') || (await ask(backend.from('todos').select('id, link_kind').limit(1))).state === 'ready'
  return ready
}

/** Whether `RemindAtTimeSheet` can be offered. */
export const useRemindReady = (): boolean => useLoad('todos-available', todosAvailable).data === true
