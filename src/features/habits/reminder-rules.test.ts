import type { HabitExtras } from './kinds-store'
import { habitData, reminderDays } from './reminder-rules'

/** A Wednesday. */
const TODAY = '2026-03-11'
const SOON = new Date(2026, 2, 11, 8, 0).getTime()
const WEEK = '11 12 13 14 15 16 17'

type Case = {
  frequency?: string
  customDays?: number[]
  logs?: Record<string, string>
  pause?: [from: string, until: string | null]
  now?: number
  days: string
}

test.each<Case>([
  { days: WEEK },
  { now: new Date(2026, 2, 11, 8, 59, 45).getTime(), days: '12 13 14 15 16 17' },
  { logs: { '11': 'done', '12': 'skipped', '13': 'missed' }, days: '13 14 15 16 17' },
  // Done on the Wednesday: quiet up to the Sunday, asked again from the Monday on.
  { frequency: 'weekly', logs: { '11': 'done' }, days: '16 17' },
  { frequency: 'weekly', logs: { '09': 'done' }, days: '16 17' },
  { frequency: 'weekly', logs: { '08': 'done', '10': 'skipped' }, days: WEEK },
  { frequency: 'custom_days', customDays: [1, 4], days: '12 16' },
  { pause: ['2026-03-11', '2026-03-13'], days: '14 15 16 17' },
  { pause: ['2026-03-12', null], days: '11' },
])('%j', ({ frequency = 'daily', customDays = [], logs = {}, pause, now = SOON, days }) => {
  const habit = {
    frequency,
    customDays,
    logs: Object.entries(logs).map(([day, status]) => ({ date: `2026-03-${day}`, status })),
  }
  const extras = pause && ({ pausedFrom: pause[0], pausedUntil: pause[1] } as HabitExtras)
  const found = reminderDays(habit, extras, { hour: 9, minute: 0 }, TODAY, now)
  expect(found.map((day) => day.slice(8)).join(' ')).toBe(days)
})

test("a notification's data is read with care", () => {
  const data = { kind: 'habit', habitId: 'h', date: TODAY }
  expect(habitData(data)).toEqual({ ...data, name: 'Your habit', url: '/habit/h' })
  expect([habitData(null), habitData({ kind: 'habit', habitId: 'h' }), habitData({ ...data, kind: 'todo' })]).toEqual([
    null,
    null,
    null,
  ])
})
