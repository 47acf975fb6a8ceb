import { draftsFrom, newDraft, type WeekStep } from '@/features/week-steps/step-rules'
import { buildIdeas } from './idea-rules'
import { canAddLine, ideasLeft, linesOf, nextLine, placesFor, withIdea, withPart } from './line-rules'

const MONDAY = '2026-03-09'
const TODAY = '2026-03-11'
const plan = { kind: 'plan', id: 'p' } as const

const step = (id: string, more: Partial<WeekStep> = {}): WeekStep => ({
  id,
  weekStart: MONDAY,
  body: id,
  planId: 'p',
  visionId: null,
  teamTaskId: null,
  plannedDay: null,
  doneOn: null,
  doneSmall: false,
  letGoOn: null,
  carriedFrom: null,
  sortOrder: 0,
  createdOn: MONDAY,
  ...more,
})

test('what was typed lies over the stored steps, as far as they are still open', () => {
  const steps = [step('words'), step('done', { doneOn: TODAY }), step('added since', { sortOrder: 3 })]
  const typed = [
    ...draftsFrom([step('words'), step('done'), step('gone')]).map((line) => ({ ...line, body: 'New' })),
    newDraft(1, { id: 'new', body: 'Call' }),
  ]
  const shown = (lines: ReturnType<typeof linesOf>) => lines.map(({ id, body, isNew }) => [id, body, isNew])
  expect(shown(linesOf(steps, typed))).toEqual([
    ['words', 'New', false],
    ['new', 'Call', true],
    ['added since', 'added since', false],
  ])
  // The save arrived though its answer didn't: removing that line lets the step go.
  expect(shown(linesOf([step('new')], typed))).toEqual([['new', 'Call', false]])
})

test('a week has three places, done steps keep theirs, and an idea takes the empty line first', () => {
  const steps = [step('done', { doneOn: TODAY }), step('let go', { letGoOn: TODAY, sortOrder: 7 })]
  const idea = { key: 'i', label: 'Idea', body: 'Walk', day: TODAY, teamTaskId: null, carriedFrom: 'old' }
  expect(placesFor(steps)).toBe(2)
  const empty = nextLine([], steps, TODAY)
  expect(empty).toMatchObject({ sortOrder: 8, createdOn: TODAY, body: '' })
  expect(canAddLine([empty], steps)).toBe(false)
  const one = withIdea([empty], steps, idea, TODAY)
  expect(one).toEqual([{ ...empty, body: 'Walk', day: TODAY, carriedFrom: 'old' }])
  expect(withPart(one[0] ?? empty, { body: '' })).toMatchObject({ body: '', carriedFrom: null })
  expect(ideasLeft([idea, { ...idea, body: 'Run' }], [{ ...empty, body: ' walk ' }])).toHaveLength(1)
  const two = withIdea(one, steps, { ...idea, body: 'Run' }, TODAY)
  expect(two.map(({ sortOrder }) => sortOrder)).toEqual([8, 9])
  expect(withIdea(two, steps, { ...idea, body: 'Sit' }, TODAY)).toBe(two)
})

test('ideas come from the tasks of the week and what last week left open, and repeat nothing', () => {
  const lastWeek = { weekStart: '2026-03-02' }
  const ideas = buildIdeas({
    weekStart: MONDAY,
    today: TODAY,
    parent: plan,
    title: 'Run',
    planTasks: [
      { id: 't3', dayNumber: 3, text: 'Rest  well', date: '2026-03-12' },
      { id: 't1', dayNumber: 1, text: 'Stretch', date: MONDAY },
      { id: 't4', dayNumber: 4, text: 'READ', date: '2026-03-13' },
    ],
    lastWeek: [
      step('open', lastWeek),
      step('carried', lastWeek),
      step('stretch', lastWeek),
      step('kept', { ...lastWeek, doneOn: MONDAY }),
      step('other', { ...lastWeek, planId: 'q' }),
    ],
    thisWeek: [step('read'), step('again', { carriedFrom: 'carried', letGoOn: TODAY })],
  })
  expect(ideas).toMatchObject([
    { key: 'plan_task:t1', label: 'From Run: Day 1, Stretch', day: null },
    { key: 'plan_task:t3', body: 'Rest well', day: '2026-03-12' },
    { key: 'carry:open', label: 'Still open from last week: open', carriedFrom: 'open', day: null },
  ])
  expect(ideas).toHaveLength(3)
  const given = (id: string, dueDate: string | null) => ({ id, text: id, dueDate })
  const ofTeam = buildIdeas({
    weekStart: MONDAY,
    today: TODAY,
    parent: { kind: 'vision', id: 'v' },
    title: 'Garden',
    lastWeek: [],
    visionTasks: [
      given('Dig', '2026-03-13'),
      given('Taken', TODAY),
      given('Later', '2026-03-20'),
      given('Some day', null),
    ],
    thisWeek: [step('x', { teamTaskId: 'Taken' })],
  })
  expect(ofTeam).toMatchObject([
    { label: 'Given to you in Garden: Dig, due Fri', teamTaskId: 'Dig', day: '2026-03-13' },
  ])
})
