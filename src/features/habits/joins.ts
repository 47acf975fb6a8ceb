import type { Joins } from '@/core/joins'

const lay = (userId: string) => import('./reminders').then((habits) => habits.syncHabitReminders(userId))

export default { reminders: lay, afterQuiet: lay } satisfies Joins
