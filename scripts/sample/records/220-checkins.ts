import type { Fill } from '../all-records.ts'
import { chance, insertAll, pick } from '../writing.ts'

const GOOD = ['calm', 'happy', 'grateful', 'okay', 'motivated', 'growing', 'strong', 'loved']
const BAD = ['tired', 'anxious', 'down', 'lazy', 'frustrated', 'overwhelmed']
const TAGS = ['Work', 'Family', 'Sleep', 'Friends', 'Study', 'Weather', 'Garden']
const NOTES = ['Slept badly.', 'Good talk with Sana.', 'The deadline moved.', 'Rain all day, and I liked it.']

/** On most days one or two, in spells of better and of harder weeks. Today is left to whoever looks. */
export const fill: Fill = async (me, days) => {
  const rows = days.slice(0, -1).flatMap((day, place) => {
    const hard = chance('spell', Math.floor(place / 9)) < 0.3 ? 0.6 : 0.2
    const times = [0, 1, 1, 2][Math.floor(chance(day, 'times') * 4)] ?? 0
    return Array.from({ length: times }, (_, n) => {
      const tagged = chance(day, n, 'tagged') < 0.4
      return {
        local_date: day,
        at: `${day}T${n === 0 ? '08' : '17'}:${String(Math.floor(chance(day, n) * 60)).padStart(2, '0')}:00Z`,
        mood: pick(chance(day, n, 'hard') < hard ? BAD : GOOD, day, n, 'mood'),
        energy: tagged ? 1 + Math.floor(chance(day, n, 'energy') * 3) : null,
        tags: tagged ? [pick(TAGS, day, n, 'tag')] : [],
        note: chance(day, n, 'noted') < 0.15 ? pick(NOTES, day, n, 'note') : null,
      }
    })
  })
  await insertAll(me, 'mood_checkins', rows)
}
