import { within } from '@/core/cut-text'
import type { Person } from '@/core/data/people'
import { personName } from '../names'
import type { LogLine } from './moderation-store'

const DONE: Record<string, string> = {
  approve: 'approved',
  remove: 'removed',
  restore: 'restored',
  lock: 'closed replies on',
  unlock: 'opened replies on',
  pin: 'pinned',
  unpin: 'unpinned',
  timeout: 'paused',
  ban: 'banned',
  unban: 'unbanned',
  warn: 'warned',
  settings: 'changed settings:',
}

/** "You approved a post", "Bea paused Tom". */
export function logWords({ action, target_type, reason, actor, target }: LogLine, uid: string): string {
  const name = (person: Person | null) => (person?.id === uid ? 'You' : within(personName(person)))
  const what = action === 'settings' ? reason : target_type === 'member' ? name(target) : `a ${target_type || 'thing'}`
  const done = Object.hasOwn(DONE, action) ? DONE[action] : action.toLowerCase()
  return [name(actor), done, what].filter(Boolean).join(' ')
}
