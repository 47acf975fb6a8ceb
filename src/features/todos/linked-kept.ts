import { ask } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { isoDay } from '@/core/days'
import { canBackfill, setPastStatus, tickToday } from '@/features/habits/ticks-store'
import { showDialog } from '@/platform/dialog'

type Linked = { kind: 'habit'; id: string; date?: string }

const agrees = (title: string): Promise<boolean> =>
  new Promise((answer) =>
    showDialog({
      title,
      buttons: [
        { text: 'Not now', style: 'cancel', onPress: () => answer(false) },
        { text: 'Yes', onPress: () => answer(true) },
      ],
    }),
  )

/**
 * Asks whether the habit that a done to-do was about counts as kept on that day too, where that would change something.
 * Answers whether it was kept just now.
 */
export async function askLinkedKept(uid: string, { id, date }: Linked): Promise<boolean> {
  const today = isoDay(new Date())
  const day = date && date < today ? date : today
  if (!uid || !id || (day !== today && !canBackfill(day, today))) return false
  const habit = await ask(
    backend.from('habits').select('name, habit_logs(status)').eq('id', id).eq('habit_logs.date', day).maybeSingle(),
  )
  if (habit.state !== 'ready' || !habit.value) return false
  const { name, habit_logs } = habit.value
  if (habit_logs[0]?.status === 'done') return false
  if (!(await agrees(`Mark ${name} as kept too?`))) return false
  return day === today
    ? tickToday(uid, id, today)
    : setPastStatus({ uid, habitId: id, date: day, status: 'done', today })
}
