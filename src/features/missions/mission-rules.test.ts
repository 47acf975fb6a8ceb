import { paper } from '@/core/look/notebook'
import { accentOf, contrast, isSolid } from './accent-rules'
import {
  challengeTitle,
  finishLine,
  isFinished,
  type MissionDef,
  missionTag,
  offered,
  progressLine,
  promptOf,
  toDef,
  toTheme,
} from './mission-rules'

const mission = (more: Partial<MissionDef> = {}): MissionDef => ({
  ...toDef({
    id: 'm',
    slug: 'm',
    sort: null,
    title: { en: 'Walk' },
    body: 'plain',
    kind: 'days',
    target: 10,
    unit: null,
    days: null,
    tag: null,
  }),
  ...more,
})
const board = (myDays: number, more = {}) => ({
  total: myDays,
  target: 10,
  hereToday: [],
  myTotal: myDays,
  myDays,
  ...more,
})

test.each([
  ['2026-03-15', 'A week left.'],
  ['2026-03-16', '2 weeks left.'],
  ['2026-03-08', '6 days left.'],
  ['2026-03-03', '1 day left.'],
  ['2026-03-02', 'Last day today.'],
])('until %s: %s', (endsOn, words) => {
  expect(progressLine(mission(), { endsOn }, board(3), '2026-03-02')).toBe(`3 of 10 days. ${words}`)
})

test('a mission ends when it is counted, done, or out of days', () => {
  const mine = { missionId: 'm', state: 'active' as const, challengeId: 'c', endsOn: '2026-03-10' }
  const ends = (days: number, today: string) => isFinished(mission(), mine, board(days), today)
  expect([ends(9, '2026-03-10'), ends(10, '2026-03-02'), ends(9, '2026-03-11')]).toEqual([false, true, true])
  expect(isFinished(mission({ kind: 'once' }), { ...mine, state: 'done' }, undefined, '2026-03-02')).toBe(true)
  expect(finishLine(mission(), board(9))).toBe('You got to 9 of 10. That counts.')
  expect(finishLine(mission({ kind: 'amount', target: 20 }), board(21.5))).toBe('You got to 21.5 of 20. That counts.')
  expect(finishLine(mission(), undefined)).toBeNull()
  expect(finishLine(mission({ target: 1 }), board(1))).toBe('You did this 1 time this month. That is 1 more than zero.')
})

test('what a mission asks, in a few words', () => {
  expect(missionTag(mission({ target: 1 }))).toBe('1 day · Together if you like')
  expect(missionTag(mission({ kind: 'amount', target: 20 }))).toBe('20 · Together if you like')
  expect(missionTag(mission({ kind: 'once' }))).toBe('Once')
  expect(mission().body).toBe('')
  expect(challengeTitle('Go')).toBe('Go.')
})

test('a gentle month asks nothing of the body, but keeps what was chosen', () => {
  const all = [mission({ id: 'a', tag: 'food' }), mission({ id: 'b', tag: 'body_effort' }), mission({ id: 'c' })]
  const mine = { b: { missionId: 'b', state: 'let_go' as const, challengeId: null, endsOn: null } }
  expect(offered(all, mine, true).map(({ id }) => id)).toEqual(['b', 'c'])
  expect(offered(all, mine, false)).toHaveLength(3)
})

test('a theme has a prompt for each day and a colour that can be read', () => {
  const theme = toTheme({
    id: 't',
    month: '2026-03-01',
    region: 'all',
    slug: 'steady',
    title: {},
    art_key: null,
    gentle: false,
    accent_light: '#FFF',
    accent_dark: '#F0B48A',
    prompts: [{ en: 'One' }, { ur: 'Do' }, { en: 'Two' }],
  })
  expect([theme.title, promptOf(theme, '2026-03-01'), promptOf(theme, '2026-03-04')]).toEqual([
    'This month',
    'One',
    'Two',
  ])
  expect(promptOf({ ...theme, prompts: [] }, '2026-03-01')).toBeNull()
  expect(contrast('#000000', '#ffffff')).toBeCloseTo(21)
  expect(accentOf(theme, paper.day)).toBe(paper.day.amber)
  expect(accentOf(theme, paper.night)).toBe('#F0B48A')
  expect([isSolid('#8A4B2A', paper.day), isSolid('#E3741C', paper.day)]).toEqual([true, false])
})
