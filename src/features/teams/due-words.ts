import { dateNear, dateWords } from '@/core/date-words'
import { shiftDay } from '@/core/days'

export type DueInfo = { text: string; overdue: boolean }

/** When a task is due, in words; null without a day. What is done is never overdue. */
export function dueInfo(dueDate: string | null, status: string, today: string): DueInfo | null {
  if (!dueDate) return null
  if (status !== 'done' && dueDate < today) return { text: `Overdue ${dateNear(dueDate, today)}`, overdue: true }
  const on = (word: string) => ({ text: `Due ${word}`, overdue: false })
  if (dueDate === today) return on('today')
  if (dueDate === shiftDay(today, 1)) return on('tomorrow')
  const isNear = dueDate > today && dueDate <= shiftDay(today, 6)
  return on(isNear ? dateWords(dueDate, 'shortDay') : dateNear(dueDate, today))
}

export const dueChoices = (today: string): { label: string; date: string | null }[] => [
  { label: 'Today', date: today },
  { label: 'Tomorrow', date: shiftDay(today, 1) },
  { label: 'Next week', date: shiftDay(today, 7) },
  { label: 'None', date: null },
]
