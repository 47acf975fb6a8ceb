import { cutText } from '@/core/cut-text'
import { ask } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { changed } from '@/core/data/changed'
import { callOnce } from '@/core/data/unanswered'
import { addOnce } from '@/core/data/writes'
import { uuidOf } from '@/core/ids'
import { joinedList } from '@/core/joined-list'
import type { CircleKind } from './circle-kinds'
import { type CircleSize, saveCircleSize } from './circle-size'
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

type Created = { ok: true; id: string; code: string; unsaved: UnsavedPart[] } | { ok: false; message: string }

const NO_NAME = 'Give the circle a name.'

/** Makes a circle with its kind, size and habit. It is made even where those three don't save: `unsaved` names them. */
export async function createCircleInOne(uid: string, request: CircleRequest): Promise<Created> {
  const name = request.name.trim()
  if (!name) return { ok: false, message: NO_NAME }
  const words = { circle_name: name, _visibility: request.visibility }
  const made = await callOnce('circles', request.id, words, (_id) =>
    ask(backend.rpc('create_circle_v2', { ...words, _id }).single()),
  )
  if (made.state !== 'ready') {
    const outcome = saved(made, 'Could not create the circle. Check your connection and try again.', {
      'visibility:restricted': "Your account is paused, so you can't make a public circle for now.",
      'name required': NO_NAME,
    })
    return outcome as Created
  }
  const { id, join_code } = made.value
  const [kind, size, habit] = await Promise.all([
    request.kind === 'general' ||
      ask(backend.rpc('set_circle_kind', { _circle_id: id, _kind: request.kind })).then(isDone),
    request.size === 'close' || saveCircleSize(id, 'group').then(({ ok }) => ok),
    !request.habit?.trim() || firstHabit(uid, id, request.habit.trim(), request.source),
  ])
  changed('circles', 'circle_members')
  const did = { kind, size, habit }
  return { ok: true, id, code: join_code, unsaved: (Object.keys(PARTS) as UnsavedPart[]).filter((part) => !did[part]) }
}

const isDone = ({ state }: { state: string }) => state === 'ready'

const firstHabit = (uid: string, circle_id: string, name: string, source: HabitSource | null) =>
  addOnce(
    'circle_habits',
    { id: uuidOf(`${circle_id}:first habit`), circle_id, name: cutText(name, 60), source, created_by: uid },
    { tells: ['circle_id', 'name'] },
  ).then(isDone)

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
