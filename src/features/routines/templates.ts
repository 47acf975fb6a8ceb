import { WEEKDAYS } from '@/core/days'
import { daysLabel, type RoutineKind, type RoutinePart, routineSummary, sortedDays, stepCount } from './routine-rules'

/** A ready routine to begin with. What is made from it keeps no link to it. */
export type RoutineTemplate = {
  key: string
  name: string
  part: RoutinePart
  kind: RoutineKind
  emoji: string
  blurb: string
  anchor: string
  /** Every day when left out. */
  days?: number[]
  /** Only offered with the faith feature. */
  faith?: true
  steps: { title: string; minutes: number; essential: boolean }[]
}

const step = (title: string, minutes: number, essential = false) => ({ title, minutes, essential })

const TEMPLATES: RoutineTemplate[] = [
  {
    key: 'morning',
    name: 'Morning',
    part: 'morning',
    kind: 'routine',
    emoji: '☀️',
    blurb: 'A calm start you can shape to your own mornings.',
    anchor: 'After I get out of bed',
    steps: [
      step('Glass of water', 1, true),
      step('Open the curtains, get some daylight', 2),
      step('Stretch', 5),
      step('Wash and dress', 10, true),
      step('Pick the one thing today is for', 2, true),
    ],
  },
  {
    key: 'evening',
    name: 'Evening wind down',
    part: 'evening',
    kind: 'routine',
    emoji: '🌙',
    blurb: 'Close the day gently and make tomorrow easier.',
    anchor: 'After I finish dinner',
    steps: [
      step('Ten minute tidy', 10),
      step("Set out tomorrow's things", 5),
      step('Screens away', 1, true),
      step("Write tonight's page", 10, true),
      step('Read', 15),
    ],
  },
  {
    key: 'skin-am',
    name: 'Morning skincare',
    part: 'morning',
    kind: 'skincare',
    emoji: '🧴',
    blurb: 'Your morning steps. Add your own products to each one.',
    anchor: 'After I brush my teeth',
    steps: [
      step('Cleanse', 1, true),
      step('Serum or treatment', 1),
      step('Moisturise', 1, true),
      step('Sunscreen', 1, true),
    ],
  },
  {
    key: 'skin-pm',
    name: 'Evening skincare',
    part: 'evening',
    kind: 'skincare',
    emoji: '🌙',
    blurb: 'Your evening steps. Add your own products to each one.',
    anchor: 'After I brush my teeth at night',
    steps: [
      step('Remove sunscreen or makeup', 1, true),
      step('Cleanse', 1, true),
      step('Treatment', 1),
      step('Moisturise', 1, true),
    ],
  },
  {
    key: 'after-fajr',
    name: 'After Fajr',
    part: 'morning',
    kind: 'routine',
    emoji: '🌅',
    blurb: 'A quiet start in the early light.',
    anchor: 'After Fajr',
    faith: true,
    steps: [
      step('Read Quran', 10, true),
      step('Morning adhkar', 5, true),
      step('Glass of water', 1),
      step('Morning walk', 15),
      step('Plan the day', 5),
    ],
  },
  {
    key: 'before-work',
    name: 'Before work or school',
    part: 'morning',
    kind: 'routine',
    emoji: '🎒',
    blurb: 'Out of the door with everything you need.',
    anchor: 'After my first tea or coffee',
    days: [1, 2, 3, 4, 5],
    steps: [
      step('Wash and dress', 10, true),
      step('Breakfast', 15),
      step('Pack lunch', 5),
      step('Pack my bag', 3, true),
      step('Keys, phone, wallet', 1, true),
    ],
  },
  {
    key: 'gym-bag',
    name: 'Gym bag',
    part: 'morning',
    kind: 'routine',
    emoji: '🏋️',
    blurb: 'Pack it before you go, so the gym is easy later.',
    anchor: 'After my first tea or coffee',
    days: [1, 3, 5],
    steps: [
      step('Gym clothes', 2, true),
      step('Gym shoes', 1, true),
      step('Fill water bottle', 1),
      step('Pack my bag', 3),
    ],
  },
  {
    key: 'after-isha',
    name: 'Wind down after Isha',
    part: 'evening',
    kind: 'routine',
    emoji: '🌙',
    blurb: 'Close the day slowly and get ready for sleep.',
    anchor: 'After Isha',
    faith: true,
    steps: [
      step('Evening adhkar', 5, true),
      step('Read Surah Al Mulk', 5),
      step('Screens away', 1, true),
      step("Write tonight's page", 10),
      step('Wudu', 3),
      step('Lights out', 1),
    ],
  },
  {
    key: 'sunday-reset',
    name: 'Sunday reset',
    part: 'anytime',
    kind: 'routine',
    emoji: '🧺',
    blurb: 'Get the week ahead ready, once a week.',
    anchor: 'After lunch',
    days: [0],
    steps: [
      step('Laundry', 15),
      step('Change the sheets', 10),
      step('Ten minute tidy', 10, true),
      step('Grocery list', 5),
      step('Plan the week', 10, true),
      step('Prep meals', 30),
    ],
  },
  {
    key: 'skin-exfoliate',
    name: 'Weekly exfoliate',
    part: 'evening',
    kind: 'skincare',
    emoji: '✨',
    blurb: 'Once a week. Add your own products to each step.',
    anchor: 'Before bed',
    days: [6],
    steps: [step('Cleanse', 1, true), step('Exfoliate', 2, true), step('Face mask', 10), step('Moisturise', 1, true)],
  },
  {
    key: 'kids-bedtime',
    name: "Kids' bedtime",
    part: 'evening',
    kind: 'routine',
    emoji: '🧸',
    blurb: 'The same calm steps each night.',
    anchor: 'Before bed',
    steps: [
      step('Bath time', 15),
      step('Pyjamas on', 5, true),
      step('Brush teeth', 2, true),
      step('Bedtime story', 10),
      step('Say goodnight', 2, true),
    ],
  },
  {
    key: 'ramadan-suhoor',
    name: 'Ramadan suhoor',
    part: 'morning',
    kind: 'routine',
    emoji: '🍲',
    blurb: 'Before dawn in Ramadan: eat, drink, then pray.',
    anchor: 'After I wake up',
    faith: true,
    steps: [
      step('Suhoor', 20, true),
      step('Glass of water', 1, true),
      step('Make dua', 3),
      step('Wudu', 3),
      step('Pray Fajr', 10, true),
      step('Read Quran', 10),
    ],
  },
]

export const startingPoints = (faithOn: boolean): RoutineTemplate[] =>
  TEMPLATES.filter(({ faith }) => faithOn || !faith)

/** "Sundays", "weekdays", "Mon, Wed, Fri". */
export function templateDays(days: readonly number[] = []): string {
  const [only, ...others] = sortedDays(days)
  if (only !== undefined && others.length === 0) return `${WEEKDAYS[only]}s`
  const label = daysLabel(days)
  return /^(Every|Week)/.test(label) ? label.toLowerCase() : label
}

/** "4 steps · about 7 min · Mon, Wed, Fri". */
export const templateSummary = ({ steps, days }: Pick<RoutineTemplate, 'steps' | 'days'>): string =>
  `${steps.length > 0 ? routineSummary(steps) : stepCount(0)} · ${templateDays(days)}`
