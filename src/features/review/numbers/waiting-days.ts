import type { OutboxItem } from '@/core/data/outbox'
import { waitingPages } from '@/features/journal/tab/journal-rules'
import { waitingCheckins } from '@/features/moods/checkin-store'
import { moodValence } from '@/features/moods/mood-rules'
import { dayScore, type PatternDay } from './pattern-rules'
import type { PatternDays } from './pattern-store'

const emptyDay = (date: string): PatternDay => ({
  date,
  hasPage: false,
  checkins: 0,
  score: null,
  sleepHrs: null,
  waterLitres: null,
  friendsHrs: null,
  chillScreenHrs: null,
  tags: [],
})

/** With the pages and moods that wait on this phone to be sent. How a day was on the whole stays as far as it is known. */
export function withWaiting({ days, heavyOn }: PatternDays, outbox: readonly OutboxItem[], today: string): PatternDays {
  const pages = new Map(waitingPages(outbox).map(({ key, data }) => [key, data]))
  const checkins = waitingCheckins([...outbox])
  const dates = new Set([...pages.keys(), ...checkins.map(({ local_date }) => local_date)])
  if (dates.size === 0) return { days, heavyOn }
  const feltOn = (date: string) => checkins.filter(({ local_date }) => local_date === date)
  const moodsOn = (date: string) => [pages.get(date)?.page.mood, ...feltOn(date).map(({ mood }) => mood)]
  const added = [...dates].map((date): PatternDay => {
    const known = days.find((day) => day.date === date) ?? emptyDay(date)
    const numbers = pages.get(date)?.numbers
    const felt = feltOn(date)
    return {
      date,
      hasPage: known.hasPage || pages.has(date),
      checkins: known.checkins + felt.length,
      score: known.score ?? dayScore(moodsOn(date)),
      sleepHrs: numbers?.sleep_hrs ?? known.sleepHrs,
      waterLitres: numbers?.water_litres ?? known.waterLitres,
      friendsHrs: numbers?.friends_hrs ?? known.friendsHrs,
      chillScreenHrs: numbers?.screen_chill_hrs ?? known.chillScreenHrs,
      tags: [...known.tags, ...felt.flatMap(({ tags }) => tags)],
    }
  })
  const isHeavy = moodsOn(today).some((mood) => moodValence(mood) === 'rough')
  return { days: [...days.filter(({ date }) => !dates.has(date)), ...added], heavyOn: isHeavy ? today : heavyOn }
}
