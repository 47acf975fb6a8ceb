import type { TeamGoalListItem } from '../list-store'
import { lineOf } from './goal-line'

const goal = (taskDone: number, taskTotal: number) => ({ id: 'g', taskDone, taskTotal }) as TeamGoalListItem
const plan = (pct: number | null, outcome: string | null = null) => ({ pct, outcome })

test('a goal is as far as its tasks and the plans that aim at it', () => {
  const cases: [TeamGoalListItem, Parameters<typeof lineOf>[1], string, ReturnType<typeof lineOf>['progress']][] = [
    [goal(3, 4), [plan(50)], '1 plan', { line: 'Overall · 3 of 4 tasks · 1 plan', pct: 63 }],
    [goal(1, 3), undefined, '', { line: '1 of 3 tasks', pct: 33 }],
    [goal(0, 0), [plan(40), plan(null)], '2 plans', { line: 'Overall · 2 plans', pct: 40 }],
    [goal(0, 0), [plan(80, 'abandoned')], '1 plan', null],
    [goal(0, 0), undefined, '', null],
  ]
  for (const [given, plans, pill, progress] of cases) {
    expect(lineOf(given, plans)).toMatchObject({ plans: pill, progress })
  }
})
