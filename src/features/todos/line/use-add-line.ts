import { useState } from 'react'
import { useDraft } from '@/core/data/use-draft'
import { useNow, useToday } from '@/core/day/use-today'
import { isoDay, shiftDay } from '@/core/days'
import { askForReminders } from '@/features/notifications/nudges'
import { toast } from '@/ui/motion-kit'
import { useAction } from '@/ui/screen-kit'
import { MAX_REMINDERS, remindersWaiting, remindRefusal } from '../reminder-rules'
import { syncTodoReminders } from '../reminders'
import { cleanTitle, type Todo } from '../todo-rules'
import { COPY } from '../todo-texts'
import { addTodo, todoDraftKey } from '../todos-store'
import { changed, EMPTY_LINE, readAdd, type TodoAddLine, typed } from './add-rules'

/** The line that adds to-dos one after another, and what it would add now. */
export function useAddLine(uid: string, todos: readonly Todo[], onAdded: (todo: Todo) => void) {
  const today = useToday()
  const now = new Date(useNow())
  const key = todoDraftKey.add(uid)
  const action = useAction({ form: key })
  const draft = useDraft<TodoAddLine>(key, EMPTY_LINE, 'todos', () => action.say(null))
  const line = draft.value
  const reading = readAdd(line, now, today)
  const [notice, setNotice] = useState<string | null>(null)
  const [picksDay, setPicksDay] = useState(false)
  const isFull = remindersWaiting(todos, now) >= MAX_REMINDERS

  const change = (part: Partial<TodoAddLine>) => draft.change(changed(line, part))

  /** Whoever allows reminders just now has none yet. */
  const remindOrTell = async () => {
    if (await askForReminders()) await syncTodoReminders(uid)
    else toast.show({ text: COPY.notifOff })
  }

  const add = () => {
    if (draft.press()) return
    const at = new Date()
    const read = (words: TodoAddLine) => readAdd(words, at, isoDay(at))
    if (!cleanTitle(read(line).words.title)) {
      setNotice(COPY.typeFirst)
      return
    }
    setNotice(null)
    const noRoom = remindersWaiting(todos, at) >= MAX_REMINDERS
    const send = async (typed: TodoAddLine, id: string) => {
      const said = read(typed)
      const { dueOn, dueTime } = said
      const remind = said.remind && !remindRefusal(said, at, noRoom)
      const answer = await addTodo(uid, { id, title: cleanTitle(said.words.title), dueOn, dueTime, remind })
      if (!answer.ok) return answer
      if (answer.todo) onAdded(answer.todo)
      toast.show({ text: said.remind && noRoom ? COPY.twentyWaiting : COPY.added })
      if (remind) void remindOrTell()
      return answer
    }
    void action.run('add', () => draft.save(send), { failed: COPY.notSaved })
  }

  return {
    line,
    reading,
    today,
    isFull,
    notice,
    error: action.error,
    adding: action.busy !== null,
    add,
    change,
    type: (title: string) => {
      setNotice(null)
      action.say(null)
      draft.change(typed(line, title, new Date()))
    },
    /** With a time the reminder stays as it is. */
    chooseTime: (dueTime: string | null) => change({ dueTime, remind: dueTime !== null && reading.remind }),
    picksDay,
    /** Opens the sheet on the day that is read, or on one that the chips don't offer. */
    pickDay: () => {
      const { dueOn, dayChip } = reading
      const isNear = dueOn === null || dueOn === today || dueOn === shiftDay(today, 1)
      change({ dueOn: isNear && !dayChip ? shiftDay(today, 2) : dueOn })
      setPicksDay(true)
    },
    dayPicked: () => setPicksDay(false),
  }
}
