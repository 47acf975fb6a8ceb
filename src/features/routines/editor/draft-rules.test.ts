/*
 * Checks the pure rules behind the routine editor: how steps are picked, moved and remembered, how
 * times wrap, what a closed row says, and when a draft is complete or readable. Drafts are built
 * with the real helpers, so their defaults are tested along with the rules.
 */
import { newStep } from '../save-routine'
import { LIBRARY } from '../step-icons'
import {
  blankDraft,
  isComplete,
  isDraft,
  layersOf,
  moved,
  shiftTime,
  stepSummary,
  withPicks,
  withSteps,
} from './draft-rules'

const blank = () => blankDraft('routine', 14, 0)

test('picked steps take the place of rows in which nothing was entered, and of no others', () => {
  const draft = blank()
  expect(withPicks(draft, LIBRARY.slice(0, 3)).steps.map(({ title }) => title)).toEqual(
    LIBRARY.slice(0, 3).map(({ title }) => title),
  )
  // Minutes alone count as something entered, so this untitled row stays and the pick makes two.
  const timed = withSteps(draft, [newStep({ minutes: 5 })])
  expect(withPicks(timed, LIBRARY.slice(0, 1)).steps).toHaveLength(2)
})

test('a draft knows every step that it ever held', () => {
  const draft = blank()
  const [first] = draft.steps
  const later = withSteps(draft, [newStep()])
  // The first step was replaced but must stay known, or saving couldn't remove it where it is
  // already stored.
  expect(later.knownSteps).toEqual([first?.id, later.steps[0]?.id])
})

// Times wrap round 1440 minutes: 23:50 is 1430, plus 15 is 1445, which leaves 5, so 00:05.
// Backwards, 10 minus 15 is -5, which becomes 1435, so 23:55.
test.each([
  ['23:50', 15, '00:05'],
  ['00:10', -15, '23:55'],
  ['07:30', 15, '07:45'],
])('%s and %i minutes are %s', (from, minutes, to) => expect(shiftTime(from, minutes)).toBe(to))

test('a step moves to its place', () => {
  // The target place counts in the list without the moved item: once 'a' is out, place 2 is the
  // end.
  expect(moved(['a', 'b', 'c'], 0, 2)).toEqual(['b', 'c', 'a'])
  expect(moved(['a', 'b', 'c'], 2, 0)).toEqual(['c', 'a', 'b'])
})

test('a closed row tells what its details hold', () => {
  const step = newStep({ minutes: 5, days: [1, 2, 3, 4, 5], essential: true, habitId: 'h' })
  expect(stepSummary(step, [{ id: 'h', name: 'Stretch', icon: 'Target' }])).toBe(
    '5 min · Weekdays · Kept on hard days · Ticks Stretch',
  )
  // An empty list means the habit wasn't found and gets a general name; null, as below, means the
  // habits aren't known and says nothing of them.
  expect(stepSummary(step, [])).toMatch(/Ticks a habit$/)
  expect(stepSummary(newStep({ minutes: 0 }), null)).toBe('')
})

test("a step's finished product still counts among the layers", () => {
  const product = { name: 'Old cream', category: 'moisturiser', actives: ['aha'] }
  const steps = [newStep({ productId: 'gone', product }), newStep({ productId: 'here', product })]
  const here = { id: 'here', ...product, actives: [] } as never
  // The product on the shelf wins over the copy in its step, hence its empty actives. Only the one
  // missing from the shelf is rebuilt from the step.
  expect(layersOf(steps, [here]).products).toEqual([here, { id: 'gone', ...product }])
  expect(stepSummary(newStep({ productId: 'gone', product }), null, true)).toBe('Old cream')
})

test('a routine needs a name and a step, and a kept draft all that the form reads', () => {
  const draft = blank()
  expect(isComplete({ ...draft, name: ' ' })).toBe(false)
  expect(isComplete({ ...draft, name: 'Tea' })).toBe(false)
  expect(isComplete({ ...draft, name: 'Tea', steps: [newStep({ title: 'Boil' })] })).toBe(true)
  expect(isDraft(JSON.parse(JSON.stringify(draft)))).toBe(true)
  // A broken step has to give false here, not throw.
  expect(isDraft({ ...draft, steps: [null] })).toBe(false)
})
