import type { Person } from '../../backend/testing.ts'
import { fillHabits } from './habits.ts'
import { fillProfile } from './profile.ts'

/** Writes a feature's records of these days ("YYYY-MM-DD", oldest first, today last) as the person themselves. */
export type Fill = (me: Person, days: string[]) => Promise<void>

/** What the sample person has written down: one line a feature. */
export const records: Fill[] = [fillProfile, fillHabits]
