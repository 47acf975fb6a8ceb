import { CHALLENGE_TEMPLATES, checkNew } from '../challenge-rules'
import { draftOf, forCircle, fromTemplate, NEW_CHALLENGE, type StartForm, targetText } from './start-rules'

const today = '2026-01-05'
const inCircle = { ...NEW_CHALLENGE, circleId: 'c' }
const template = (at: number, solo: boolean) => fromTemplate(CHALLENGE_TEMPLATES[at] as never, solo)

test("only a template's own number follows the circle's size", () => {
  const writing = { ...inCircle, ...template(2, false) }
  expect([targetText(writing, null), targetText(writing, 5), targetText({ ...writing, target: '90' }, 5)]).toEqual([
    ...['', '100', '90'],
  ])
  expect(targetText({ ...writing, circleId: null }, null)).toBe('20')
  expect([
    targetText({ ...inCircle, ...template(0, false) }, 5),
    targetText({ ...inCircle, ...template(1, true) }, 5),
  ]).toEqual([...['300', '300']])
})

test("a template's name and number follow whoever goes on alone, or with a circle after all", () => {
  const reading = { ...inCircle, ...template(1, false) }
  expect(forCircle(reading, null)).toMatchObject({ title: 'Read 300 pages', target: '300' })
  expect(forCircle({ ...reading, target: '90' }, null)).toMatchObject({ title: 'Read 300 pages', target: '90' })
  expect(forCircle({ ...reading, title: 'Read more' }, null)).toEqual({ circleId: null })
  expect(forCircle(reading, 'd')).toEqual({ circleId: 'd' })
  expect(forCircle({ ...NEW_CHALLENGE, ...template(2, true) }, 'c')).toMatchObject({ target: null })
})

test.each<[form: Partial<StartForm>, target: number | null, refusal: string | null]>([
  [{ target: '2,5' }, 2.5, null],
  [{ target: '1,234.5' }, 1234.5, null],
  [{ target: '250000' }, Number.POSITIVE_INFINITY, 'That target is too big.'],
  [{ kind: 'days', target: '2.5' }, 2.5, 'Days are whole numbers.'],
  [{ kind: 'days', target: '25', days: 14 }, 25, 'There are only 14 days in it.'],
  [{ kind: 'days', target: '50', days: 14, circleId: 'c' }, 50, 'Together you can show up on at most 42 days in 14.'],
  [{ target: '5', unit: ' ' }, 5, 'Pick a unit, or type your own.'],
])('%j', (form, target, refusal) => {
  const draft = draftOf({ ...NEW_CHALLENGE, title: 'Walk', start: 'monday', ...form }, 3, today)
  expect(draft).toMatchObject({ target, startsOn: '2026-01-12' })
  expect(checkNew(draft, 3)).toBe(refusal)
})
