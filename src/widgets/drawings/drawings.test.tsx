import { buildWidgetTree } from 'react-native-android-widget/src/api/build-widget-tree'
import type { DaySnapshot, WidgetSnapshot } from '../snapshot-rules'
import { LIGHT } from './looks'
import { MoodWidget } from './mood-widget'
import { StreakWidget } from './streak-widget'
import { TodayWidget } from './today-widget'

// The phone's own elements, in place of their twins for the browser.
jest.mock('@/platform/widgets', () => ({
  ...jest.requireActual('react-native-android-widget/src/widgets/FlexWidget'),
  ...jest.requireActual('react-native-android-widget/src/widgets/SvgWidget'),
  ...jest.requireActual('react-native-android-widget/src/widgets/TextWidget'),
}))

const DAY: DaySnapshot = {
  state: 'ok',
  day: '2026-03-04',
  pageWritten: false,
  streak: 0,
  habits: [
    { id: 'a', name: 'Read', done: true },
    { id: 'b', name: 'Walk', done: false },
  ],
  due: 5,
  done: 2,
  mood: 'calm',
  hidden: false,
}

type Tree = ReturnType<typeof buildWidgetTree>
type Given = { text?: string; clickAction?: string; clickActionData?: object; borderWidth?: object }

/** What the phone is told to draw, from the outside in. */
function partsOf(Widget: typeof TodayWidget, data: WidgetSnapshot): Given[] {
  const all = ({ props, children = [] }: Tree): Given[] => [props as Given, ...children.flatMap(all)]
  return all(buildWidgetTree(<Widget data={data} look={LIGHT} />))
}
const texts = (...drawing: Parameters<typeof partsOf>) => partsOf(...drawing).flatMap(({ text }) => text || [])

test('Today says how far the day is, and each habit what a tap makes of it', () => {
  expect(texts(TodayWidget, DAY)).toEqual([
    'Today',
    'Start today',
    'Habits 2 of 5',
    'Read',
    'Walk',
    "Write today's page",
  ])
  const taps = partsOf(TodayWidget, DAY).filter(({ clickAction }) => clickAction === 'TICK')
  expect(taps.map(({ clickActionData }) => clickActionData)).toEqual([
    { day: DAY.day, habitId: 'a', done: false },
    { day: DAY.day, habitId: 'b', done: true },
  ])
  const hidden = { ...DAY, hidden: true, pageWritten: true, streak: 1 }
  expect(texts(TodayWidget, hidden)).toEqual([
    'Today',
    '1 day in a row',
    'Habits 2 of 5',
    '3 to do',
    "Open today's page",
  ])
  expect(texts(TodayWidget, { ...hidden, done: 5 })).toContain('Every habit kept today')
  expect(texts(TodayWidget, { ...DAY, habits: [], due: 0, done: 0 })).toContain('No habits due today')
})

test('the chosen mood is framed, unless it is nobody else’s business', () => {
  const framed = (data: WidgetSnapshot) =>
    partsOf(MoodWidget, data).filter(({ clickAction, borderWidth }) => clickAction === 'MOOD' && borderWidth)
  expect(framed(DAY)).toMatchObject([{ clickActionData: { day: DAY.day, mood: 'calm' } }])
  expect([framed({ ...DAY, hidden: true }), framed({ ...DAY, mood: 'loved' })]).toEqual([[], []])
})

test('a streak of none, and a day that is kept', () => {
  expect(texts(StreakWidget, DAY)).toEqual(['0', 'in a row'])
  expect(texts(StreakWidget, { ...DAY, pageWritten: true, streak: 12 })).toEqual(['12', 'Kept today'])
})

test.each([TodayWidget, MoodWidget, StreakWidget])('without a day to show, a tap anywhere opens the app', (Widget) => {
  expect(texts(Widget, { state: 'signedOut' })).toEqual(['Sign in to Wendlow'])
  expect(texts(Widget, { state: 'unavailable' })).toEqual(['Open Wendlow to catch up'])
  expect(partsOf(Widget, { state: 'signedOut' }).flatMap(({ clickAction }) => clickAction ?? [])).toEqual(['OPEN_APP'])
})
