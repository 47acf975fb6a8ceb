import { HABIT_IDEAS } from '@/features/habits/ideas'
import type { Plan } from '@/features/plan-rows/plans-store'
import {
  EMPTY_DRAFT,
  fieldsOf,
  type HabitDraft,
  isComplete,
  onDays,
  planChoices,
  withIdea,
  withName,
} from './draft-rules'

const ALL = { plans: true, cues: true, kinds: true }
const NONE = { plans: false, cues: false, kinds: false }
const draft = (part: Partial<HabitDraft>): HabitDraft => ({ ...EMPTY_DRAFT, name: 'Read', ...part })

test.each<[Partial<HabitDraft>, boolean]>([
  [{ name: '  ' }, false],
  [{ frequency: 'custom_days' }, false],
  [{ frequency: 'custom_days', days: [3] }, true],
  [{}, true],
])('%j can be saved: %s', (part, complete) => {
  expect(isComplete(draft(part))).toBe(complete)
})

test.each<[Partial<HabitDraft>, object]>([
  [
    { name: ' Read ', cue: '  ' },
    { name: 'Read', cue: null },
  ],
  [{ frequency: 'daily', days: [1] }, { custom_days: [] }],
  [{ kind: 'count', target: '1' }, { target_count: 2 }],
  [{ kind: 'count', target: '' }, { target_count: 8 }],
  [{ kind: 'count', target: '07' }, { target_count: 7 }],
  [{ kind: 'count', target: '١٢' }, { target_count: 12 }],
  [
    { kind: 'avoid', target: '5' },
    { kind: 'avoid', target_count: null },
  ],
])('%j is stored as %j', (part, fields) => {
  expect(fieldsOf(draft(part), ALL)).toMatchObject(fields)
})

test('a name suggests an icon until one is picked, and an idea fills what the server has', () => {
  expect(withName(EMPTY_DRAFT, 'Morning run').icon).toBe('Dumbbell')
  expect(withName({ ...EMPTY_DRAFT, icon: 'Leaf', iconPicked: true }, 'Morning run').icon).toBe('Leaf')
  expect(onDays({ ...EMPTY_DRAFT, days: [3] }, [])).toEqual({ days: [] })
  expect(onDays({ ...EMPTY_DRAFT, days: [0, 1, 2, 3, 4, 5] }, [])).toEqual({ frequency: 'daily', days: [] })

  const water = HABIT_IDEAS.flatMap(({ ideas }) => ideas).find(({ key }) => key === 'water-8')
  if (!water) throw new Error('There is no such idea')
  expect(withIdea(EMPTY_DRAFT, water, ALL)).toMatchObject({ kind: 'count', target: '8', small: '1 glass' })
  expect(withIdea(EMPTY_DRAFT, water, NONE)).toMatchObject({ kind: 'do', small: null, cue: '' })
  expect(Object.keys(fieldsOf(EMPTY_DRAFT, NONE))).not.toContain('cue')
})

test.each([
  ['read-20', 'Read 10 pages', '1 page'],
  ['read-20', 'READ', '1 page'],
  ['read-20', 'Call mum', undefined],
  ['read-20', '20 push ups', undefined],
  ['walk-20', 'Meditate 20 minutes', undefined],
  ['up-by-7', 'Up by 6', 'Up by 8'],
])('the idea %s, saved as "%s", has the small version %p', (key, name, small) => {
  const idea = HABIT_IDEAS.flatMap(({ ideas }) => ideas).find((one) => one.key === key)
  if (!idea) throw new Error('There is no such idea')
  expect(fieldsOf(withName(withIdea(EMPTY_DRAFT, idea, ALL), name), ALL).small_version).toBe(small)
})

test('a finished plan is offered only where it is chosen', () => {
  const plan = (id: string, startDate: string, completedAt: string | null) => ({ id, startDate, completedAt }) as Plan
  const plans = [
    plan('old', '2026-01-01', null),
    plan('over', '2026-02-01', '2026-03-01'),
    plan('new', '2026-03-01', null),
  ]
  expect(planChoices(plans, null).map(({ id }) => id)).toEqual(['new', 'old'])
  expect(planChoices(plans, 'over').map(({ id }) => id)).toEqual(['new', 'over', 'old'])
})
