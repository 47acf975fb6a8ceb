import { type Answer, ask, mapAnswer } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { UNSEEN } from '@/core/data/changed'
import { failureWords, type OwnWords } from '@/core/data/failure-words'
import { isMissingSchema } from '@/core/data/missing-growth'
import type { Database } from '@/core/data/schema.gen'
import { writeOver } from '@/core/data/write-over'
import { addOnce, deleteOne, updateOne } from '@/core/data/writes'
import { isoDay, parseTime, shiftDay, storedTime } from '@/core/days'
import { moodValence } from '@/features/moods/mood-rules'
import {
  cleanNote,
  cleanTitle,
  DONE_DAYS,
  LINK_KINDS,
  normalizeDue,
  type Todo,
  type TodoDue,
  type TodoLink,
  type TodoStatus,
} from './todo-rules'
import { COPY } from './todo-texts'

const MOST_OPEN = 1000
const MOST_DONE = 500
const MOST_MOVES = 32_000

const COLUMNS = [
  'id',
  'title',
  'note',
  'due_date',
  'due_time',
  'remind',
  'status',
  'done_at',
  'done_on',
  'let_go_on',
  'moved_count',
  'link_kind',
  'link_id',
  'sort_order',
  'created_at',
] as const
const SELECTED =
  'id, title, note, due_date, due_time, remind, status, done_at, done_on, let_go_on, moved_count, link_kind, link_id, sort_order, created_at'

type TodoRow = Pick<Database['public']['Tables']['todos']['Row'], (typeof COLUMNS)[number]>

/** A newer app's words read as what this one knows. */
const oneOf = <T extends string>(known: readonly T[], word: string | null): T | null =>
  known.find((one) => one === word) ?? null

function toTodo(row: TodoRow): Todo {
  const at = parseTime(row.due_time)
  return {
    id: row.id,
    title: row.title,
    note: row.note,
    dueOn: row.due_date,
    dueTime: at && storedTime(at.hour, at.minute),
    remind: row.remind,
    status: oneOf<TodoStatus>(['open', 'done', 'let_go'], row.status) ?? 'open',
    doneAt: row.done_at,
    doneOn: row.done_on,
    letGoOn: row.let_go_on,
    movedCount: row.moved_count,
    linkKind: oneOf(LINK_KINDS, row.link_kind),
    linkId: row.link_id,
    sortOrder: row.sort_order,
    createdAt: row.created_at,
  }
}

const mine = (uid: string) => backend.from('todos').select(SELECTED).eq('user_id', uid)

/**
 * The open ones, oldest first. Reminders of week steps are among them, but not those of days long past. Not `isSeen`: the app
 * asks for itself, and what it finds there the person doesn't know to be saved.
 */
export async function loadOpenTodos(uid: string, isSeen = true): Promise<Answer<Todo[]>> {
  const yesterday = shiftDay(isoDay(new Date()), -1)
  const rows = mine(uid)
    .eq('status', 'open')
    .or(`link_kind.is.null,link_kind.neq.week_step,due_date.gte.${yesterday}`)
    .order('created_at')
    .limit(MOST_OPEN)
  return todosOf(await ask(isSeen ? rows : rows.setHeader(UNSEEN, '1'), isMissingSchema))
}

/** Under which Today loads them, for `justLoaded`. */
export const openTodosKey = (uid: string) => `todos-open:${uid}`

/** What the list shows: the open ones, then what was done in the last days, newest first. */
export async function loadTodos(uid: string, today: string): Promise<Answer<Todo[]>> {
  const recent = mine(uid)
    .eq('status', 'done')
    .gte('done_on', shiftDay(today, 1 - DONE_DAYS))
    .order('done_at', { ascending: false })
    .limit(MOST_DONE)
  const [open, done] = await Promise.all([loadOpenTodos(uid), ask(recent, isMissingSchema).then(todosOf)])
  if (open.state !== 'ready' || done.state !== 'ready') return open.state === 'ready' ? done : open
  return { state: 'ready', value: [...open.value, ...done.value] }
}

const todosOf = (answer: Answer<TodoRow[]>): Answer<Todo[]> => mapAnswer(answer, (value) => value.map(toTodo))

/** What came of a write: the to-do as it is stored, or the sentence to show. */
export type TodoWriteResult = { ok: true; todo: Todo } | { ok: false; message: string }

export type TodoInput = Partial<TodoDue> & {
  /** Made on the phone, and kept until the add has worked. */
  id: string
  title: string
  note?: string | null
  link?: TodoLink
}

const result = (answer: Answer<TodoRow>, words: OwnWords): TodoWriteResult =>
  answer.state === 'ready'
    ? { ok: true, todo: toTodo(answer.value) }
    : { ok: false, message: failureWords(answer, words) }

const dueColumns = (due: Partial<TodoDue>) => {
  const { dueOn, dueTime, remind } = normalizeDue(due)
  return { due_date: dueOn, due_time: dueTime, remind }
}

/**
 * Adds one. Sent again after a lost answer it makes no second one, and gets the newest day and time: "in 45 min" is another
 * time by then. Another title under the same id makes a to-do of its own, whose id is in the answer. One with a link comes
 * from a form about that one thing, whatever its title.
 */
export async function addTodo(uid: string, { id, title, note, link, ...due }: TodoInput): Promise<TodoWriteResult> {
  const words = {
    title: cleanTitle(title),
    ...(note !== undefined && { note: cleanNote(note) }),
    ...dueColumns(due),
    link_kind: link?.kind ?? null,
    link_id: link?.id ?? null,
  }
  if (!words.title) return { ok: false, message: COPY.typeFirst }
  const tells = Object.keys(words) as (keyof typeof words)[]
  const row = { id, user_id: uid, ...words }
  const added = await addOnce('todos', row, { tells, back: COLUMNS, ...(link && { isOurs: true }) })
  return result(added, { 'todo:limit': COPY.full, otherwise: COPY.notSaved })
}

type Words = Parameters<typeof updateOne<'todos'>>[2]

const change = async (id: string, words: Words, otherwise: string = COPY.didntSave): Promise<TodoWriteResult> =>
  result(await updateOne('todos', id, words, { back: COLUMNS }), otherwise)

type TodoWords = Pick<Todo, 'title' | 'note'> & TodoDue

const wordColumns = ({ title, note, ...due }: TodoWords) => ({
  title: cleanTitle(title),
  note: cleanNote(note),
  ...dueColumns(due),
})

/** Saves what was changed, over what was `seen` of the to-do: first all of it. */
export async function saveTodo(id: string, edit: TodoWords, seen: Partial<TodoWords>[]): Promise<Answer<Todo>> {
  const before = seen.map((one) => wordColumns({ ...edit, ...seen[0], ...one }))
  return mapAnswer(await writeOver('todos', id, wordColumns(edit), { seen: before, back: COLUMNS }), toTodo)
}

export function setTodoDone(id: string, done: boolean): Promise<TodoWriteResult> {
  const now = new Date()
  const words = done
    ? { status: 'done', done_at: now.toISOString(), done_on: isoDay(now) }
    : { status: 'open', done_at: null, done_on: null }
  return change(id, words, COPY.tickNotSaved)
}

/** Without its time and reminder, which were of another day. */
export const moveToToday = ({ id, movedCount }: Todo, today: string): Promise<TodoWriteResult> =>
  change(id, {
    due_date: today,
    due_time: null,
    remind: false,
    moved_count: Math.min(movedCount + 1, MOST_MOVES),
  })

export const letGo = (id: string, today: string): Promise<TodoWriteResult> =>
  change(id, { status: 'let_go', let_go_on: today, done_at: null, done_on: null })

export const undoLetGo = (id: string): Promise<TodoWriteResult> => change(id, { status: 'open', let_go_on: null })

export const deleteTodo = async (id: string): Promise<boolean> => (await deleteOne('todos', id)).state === 'ready'

/** Whether a day's pages tell of a low mood; null when that can't be told. */
export async function heavyToday(uid: string, day: string): Promise<boolean | null> {
  const pages = await ask(backend.from('journal_entries').select('mood').eq('user_id', uid).eq('date', day))
  if (pages.state !== 'ready') return null
  return pages.value.some(({ mood }) => ['low', 'rough'].includes(moodValence(mood) ?? ''))
}

/** Where the list keeps what is typed but not saved. */
export const todoDraftKey = {
  add: (uid: string) => `wendlow:todo:draft:add:${uid}`,
  edit: (uid: string, todoId: string) => `wendlow:todo:draft:edit:${uid}:${todoId}`,
}
