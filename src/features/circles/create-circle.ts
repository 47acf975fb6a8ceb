import { cutText } from '@/core/cut-text'
import { ask } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { changed } from '@/core/data/changed'
import { callOnce } from '@/core/data/unanswered'
import { joinedList } from '@/core/joined-list'
import type { CircleKind } from './circle-kinds'
import type { CircleSize } from './circle-size'
import type { HabitSource } from './habit-rules'
import { saved } from './saved'

/** Habits that are offered when a circle is made or chooses one. */
export const HABIT_SUGGESTIONS = ['Read 10 pages', 'Walk 30 minutes', 'No phone after 11', 'Write one line', 'Train']

export type CircleRequest = {
  /** Made once a draft: a lost answer and a second press then make one circle. */
  id: string
  name: string
  kind: CircleKind
  habit: string | null
  source: HabitSource | null
  visibility: 'private' | 'public'
  size: CircleSize['mode']
}

const PARTS = { kind: "what it's for", size: 'its size', habit: 'the daily habit' }
export type UnsavedPart = keyof typeof PARTS

export type Created = { ok: true; id: string; code: string; unsaved: UnsavedPart[] } | { ok: false; message: string }

const NO_NAME = 'Give the circle a name.'

/**
 * Makes a circle with its kind, size and habit: in one request, as nobody would send the rest once its answer got lost. In a pause
 * it is made without the habit, which `unsaved` then names.
 */
export async function createCircleInOne(request: CircleRequest): Promise<Created> {
  const name = request.name.trim()
  if (!name) return { ok: false, message: NO_NAME }
  const words = { circle_name: name, _visibility: request.visibility }
  const _habit = cutText(request.habit?.trim() ?? '', 60) || undefined
  const rest = { _kind: request.kind, _mode: request.size, _habit, _source: request.source ?? undefined }
  const made = await callOnce('circles', request.id, words, async (_id) => {
    const answer = await ask(backend.rpc('create_circle_v2', { ...words, ...rest, _id }).single())
    // An older server makes it with these words alone.
    return answer.state === 'missing' ? ask(backend.rpc('create_circle_v2', { ...words, _id }).single()) : answer
  })
  if (made.state !== 'ready') {
    const outcome = saved(made, 'Could not create the circle. Check your connection and try again.', {
      'visibility:restricted': "Your account is paused, so you can't make a public circle for now.",
      'name required': NO_NAME,
    })
    return outcome as Created
  }
  changed('circles', 'circle_members')
  const { id, join_code, has_habit } = made.value
  const isOlder = has_habit === undefined
  const isSaved = {
    kind: !isOlder || request.kind === 'general',
    size: !isOlder || request.size === 'close',
    habit: !_habit || has_habit,
  }
  const unsaved = (Object.keys(PARTS) as UnsavedPart[]).filter((part) => !isSaved[part])
  return { ok: true, id, code: join_code, unsaved }
}

// The parts that didn't save travel to the circle's page in its address.
export const unsavedParam = (parts: UnsavedPart[]): string => parts.join(',')

export function parseUnsaved(param = ''): UnsavedPart[] {
  return param.split(',').filter((part): part is UnsavedPart => Object.hasOwn(PARTS, part))
}

export function unsavedLine(parts: UnsavedPart[]): string | null {
  if (parts.length === 0) return null
  const words = parts.map((part) => PARTS[part])
  const list = joinedList(words)
  return `Your circle is made, but ${list} didn't save. You can set ${words.length === 1 ? 'it' : 'them'} here.`
}
