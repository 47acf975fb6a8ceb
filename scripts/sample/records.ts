import type { Person } from '../../backend/testing.ts'
import { fillCheckins } from './checkins.ts'
import { fillDayPhotos } from './day-photos.ts'
import { fillDiary } from './diary.ts'
import { fillFood } from './food.ts'
import { fillFriends } from './friends.ts'
import { fillHabits } from './habits.ts'
import { fillHealth } from './health.ts'
import { fillNotices } from './notices.ts'
import { fillProfile } from './profile.ts'
import { fillWorkouts } from './workouts.ts'

/** Writes a feature's records of these days ("YYYY-MM-DD", oldest first, today last) as the person themselves. */
export type Fill = (me: Person, days: string[]) => Promise<void>

/** What the sample person has written down: one line a feature. */
export const records: Fill[] = [
  fillProfile,
  fillCheckins,
  fillDiary,
  fillHabits,
  fillHealth,
  fillWorkouts,
  fillFood,
  fillFriends,
  fillDayPhotos,
  fillNotices,
]
