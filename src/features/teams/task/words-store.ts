import { type Answer, ask, failed, mapAnswer } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { isMissing } from '@/core/data/missing-day'
import { updateTask } from '../task-store'

export type Field = 'title' | 'description'
export const FIELDS: readonly Field[] = ['title', 'description']

export type Words = Record<Field, string>

/** New words, and those that the person knows they replace. */
export type Edit = { [field in Field]?: { text: string; seen: readonly string[] } }

/**
 * Saves what was changed of a task's words, unless somebody else has changed the same meanwhile: "clash" then tells which,
 * and nothing was written. It also answers the words as they now stand.
 */
export async function saveWords(taskId: string, edit: Edit): Promise<Answer<{ words: Words; clash: Field[] }>> {
  const read = backend.from('team_tasks').select('title, description').eq('id', taskId).maybeSingle()
  const found = await ask(read, isMissing)
  if (found.state !== 'ready') return found
  const stored = found.value
  if (!stored) return failed('gone')
  // What stands there already came with a save whose answer got lost.
  const newer = FIELDS.filter((field) => edit[field] && edit[field].text !== stored[field])
  const clash = newer.filter((field) => !edit[field]?.seen.includes(stored[field]))
  if (clash.length > 0) return { state: 'ready', value: { words: stored, clash } }
  const words: Partial<Words> = Object.fromEntries(newer.map((field) => [field, edit[field]?.text]))
  const saved = await updateTask(taskId, words)
  return mapAnswer(saved, () => ({ words: { ...stored, ...words }, clash }))
}
