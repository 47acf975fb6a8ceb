import { cleanBody, draftsFrom, newDraft, placesLeft, rowsToSave, stillYours, type WeekStep } from './step-rules'
import { rowOfTask } from './task-steps'
import { freshMemory, pickToday, showsNewWeekLine, todaysCandidates } from './today-rules'
import { dayAfterToday, dayChoices, plannedWord, weekName } from './week-words'

const MONDAY = '2026-03-09'
const THURSDAY = '2026-03-12'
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

test('the words of weeks and days', () => {
  const labels = (monday: string) => dayChoices(monday, THURSDAY).map(({ label }) => label)
  expect(labels(MONDAY)).toEqual(['Any day', 'Today', 'Fri', 'Sat', 'Sun'])
  expect(labels('2026-03-16')).toEqual(['Any day', 'Mon', 'Tue', 'Wed', 'Thu', 'Fri', 'Sat', 'Sun'])
  expect(labels('2026-03-02')).toEqual(['Any day'])
  expect(['2026-03-02', MONDAY, '2026-03-16', '2026-03-23'].map((monday) => weekName(monday, '2026-03-15'))).toEqual([
    'Last week',
    'This week',
    'Next week',
    null,
  ])
  expect([null, THURSDAY, '2026-03-13', '2026-03-14'].map((day) => plannedWord(day, THURSDAY))).toEqual([
    'Any day',
    'Today',
    'Tomorrow',
    'Sat',
  ])
  expect([dayAfterToday(step('a'), THURSDAY), dayAfterToday(step('a'), '2026-03-15')]).toEqual(['2026-03-13', null])
})

test('a plan that is over asks for none of its open steps', () => {
  const goal = (id: string, over: boolean) => {
    const parent = { kind: 'plan', id } as const
    return { parent, title: id, running: !over, over, ifThen: null, obstaclePlan: null }
  }
  const steps = [
    step('runs'),
    step('open', { planId: 'over' }),
    step('done', { planId: 'over', doneOn: MONDAY }),
    step('left', { planId: 'gone' }),
    step('free', { planId: null }),
  ]
  const yours = stillYours(steps, [goal('p', false), goal('over', true)])
  expect(yours.map(({ id }) => id)).toEqual(['runs', 'done', 'free'])
})

test('the lines of a week become the rows that changed', () => {
  const existing = [
    step('same'),
    step('words'),
    step('gone'),
    step('empty'),
    step('done', { doneOn: MONDAY }),
    step('saved', { createdOn: THURSDAY }),
  ]
  const line = Object.fromEntries(draftsFrom(existing).map((draft) => [draft.id, draft]))
  const drafts = [
    line.same,
    { ...line.words, body: '  New \n words ', day: '2026-03-20' },
    { ...line.gone, letGo: true, body: '' },
    { ...line.empty, body: ' ' },
    { ...line.words, id: 'done', body: 'Late' },
    newDraft(72.6, { id: 'new', body: 'Call', day: THURSDAY, teamTaskId: 't', createdOn: '2026-03-13' }),
    newDraft(1, { body: '  ' }),
    // Its answer got lost: it is stored, and no second one is made.
    newDraft(1, { id: 'saved', body: 'saved' }),
    { ...line.words, id: 'unknown' },
  ].flatMap((draft) => (draft?.id ? [draft as ReturnType<typeof newDraft>] : []))
  const { added, changed, blank } = rowsToSave({
    uid: 'me',
    weekStart: MONDAY,
    parent: plan,
    drafts,
    existing,
    today: THURSDAY,
  })
  expect(blank).toBe(true)
  expect(changed).toEqual([
    { id: 'words', words: { body: 'New words' }, seen: ['words'] },
    { id: 'gone', words: { let_go_on: THURSDAY } },
  ])
  expect(added).toMatchObject([
    {
      id: 'new',
      plan_id: 'p',
      vision_id: null,
      team_task_id: null,
      planned_day: THURSDAY,
      sort_order: 50,
      created_on: THURSDAY,
    },
  ])
  expect(placesLeft([...existing, step('other', { planId: 'q' })], plan, MONDAY)).toBe(0)
  expect(placesLeft([step('a', { doneOn: MONDAY }), step('b', { letGoOn: MONDAY })], plan, MONDAY)).toBe(2)
  expect(cleanBody(`${'a'.repeat(119)}😀`)).toBe('a'.repeat(119))
})

test("today's step is one of this week's, then a task, and a done one stays", () => {
  const steps = [
    step('late', { plannedDay: '2026-03-10' }),
    step('friday', { plannedDay: '2026-03-13' }),
    step('any'),
    step('today', { plannedDay: THURSDAY, teamTaskId: 'carried' }),
    step('last week', { weekStart: '2026-03-02' }),
    step('let go', { letGoOn: MONDAY }),
  ]
  const planTasks = [
    { id: 'open', planId: 'p', text: 'Run', done: false },
    { id: 'done', planId: 'p', text: 'Rest', done: true },
  ]
  const visionTasks = ['carried', 'due', 'later'].map((id) => ({
    id,
    visionId: 'v',
    text: id,
    dueDate: id === 'later' ? '2026-03-13' : THURSDAY,
  }))
  const found = todaysCandidates({ today: THURSDAY, steps, planTasks, visionTasks })
  const open = ['week:today', 'week:any', 'week:late', 'plan_task:open', 'vision_task:due']
  expect(found.open.map(({ key }) => key)).toEqual(open)
  expect(found.done.map(({ key }) => key)).toEqual(['plan_task:done'])

  const memory = freshMemory(THURSDAY)
  const picked = (...asked: Parameters<typeof pickToday>) => pickToday(...asked).pick?.key
  expect([0, 1, 4, 5, -1, -6].map((offset) => picked(found, memory, offset))).toEqual(
    [0, 1, 4, 0, 4, 4].map((at) => open[at]),
  )
  expect(pickToday(found, { ...memory, skipped: [open[0] ?? ''] })).toMatchObject({ pick: { id: 'any' }, more: 3 })
  expect(pickToday(found, { ...memory, skipped: open })).toEqual({ pick: null, more: 0 })
  const did = (key: string) => ({ ...memory, done: { key, text: 'x', planId: null, visionId: 'v' } })
  expect(pickToday(found, did('plan_task:done'))).toMatchObject({ pick: { id: 'done', done: true }, more: 0 })
  expect(pickToday(found, did('vision_task:gone'))).toMatchObject({ pick: { id: 'gone', done: true, visionId: 'v' } })
  // Unticked elsewhere.
  expect(picked(found, did('week:any'))).toBe('week:today')
  const ticked = todaysCandidates({ today: THURSDAY, steps: [...steps, step('did', { doneOn: THURSDAY })] })
  expect(picked(ticked, memory)).toBe('week:did')
})

test('a new week asks to be planned on its first two days, while nothing else waits', () => {
  const ask = (day: string, count = 0, open = false, running = true) => showsNewWeekLine(day, count, open, running)
  expect([ask(MONDAY), ask('2026-03-10'), ask('2026-03-11'), ask('2026-03-15')]).toEqual([true, true, false, false])
  expect([ask(MONDAY, 1), ask(MONDAY, 0, true), ask(MONDAY, 0, false, false)]).toEqual([false, false, false])
})

test("a team's task becomes a step of the week, once and while there is room", () => {
  const task = (dueDate: string | null, title = ' Dig \n beds ') => ({ id: 't', title, dueDate })
  const row = (due: string | null, steps: WeekStep[] = [], title?: string) =>
    rowOfTask({ uid: 'me', visionId: 'v', task: task(due, title), today: THURSDAY }, steps)
  const toward = (id: string, more: Partial<WeekStep> = {}) => step(id, { planId: null, visionId: 'v', ...more })
  const known = [toward('a', { sortOrder: 4, letGoOn: MONDAY, teamTaskId: 't' })]
  expect(row('2026-03-14', known)).toMatchObject({ body: 'Dig beds', planned_day: '2026-03-14', sort_order: 5 })
  expect([MONDAY, '2026-03-16', null].map((due) => row(due))).toMatchObject([
    { planned_day: null, sort_order: 0 },
    { planned_day: null },
    { planned_day: null },
  ])
  expect(row(null, [toward('a', { teamTaskId: 't' })])).toBe('already')
  expect(
    row(
      null,
      ['a', 'b', 'c'].map((id) => toward(id, { doneOn: MONDAY })),
    ),
  ).toBe('full')
  expect(row(null, [], '  ')).toBe('failed')
})
