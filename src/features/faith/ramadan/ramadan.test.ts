import { shiftDay } from '@/core/days'
import { fromIslamic, islamicDate, islamicLabel, islamicMarks, toIslamic } from '../islamic-dates'
import {
  eidDue,
  expectedFirstFast,
  fastDayOn,
  isMoonDue,
  isNotStarted,
  isYourRamadanDue,
  needsCheck,
  nightOn,
  questionOfNight,
  questionOn,
  type RamadanYear,
  ramadanLine,
  ramadanNear,
  ramadanToCome,
  stripTitle,
} from './ramadan-rules'

const open: RamadanYear = { hijriYear: 1448, firstFastOn: '2027-02-09', eidOn: null }
const short: RamadanYear = { ...open, eidOn: '2027-03-10' }
const long: RamadanYear = { ...open, eidOn: '2027-03-11' }

test('the calendar is the one that others compute, there and back', () => {
  const format = new Intl.DateTimeFormat('en-u-ca-islamic-civil', {
    year: 'numeric',
    month: 'numeric',
    day: 'numeric',
    timeZone: 'UTC',
  })
  for (let day = '1950-01-01'; day < '2100-01-01'; day = shiftDay(day, 17)) {
    const date = toIslamic(day)
    const parts = Object.fromEntries(
      format.formatToParts(new Date(`${day}T12:00:00Z`)).map(({ type, value }) => [type, Number.parseInt(value, 10)]),
    )
    expect([day, date]).toEqual([day, { year: parts.year ?? parts.relatedYear, month: parts.month, day: parts.day }])
    expect(date && fromIslamic(date)).toBe(day)
  }
})

const shown: [day: string, label: string, moonShift: number][] = [
  ['2027-02-07', "29 Sha'ban 1448", 0],
  ['2027-02-08', "30 Sha'ban 1448", 0],
  ['2027-02-09', '1 Ramadan 1448', 0],
  ['2027-03-10', '30 Ramadan 1448', 0],
  ['2027-03-11', '1 Shawwal 1448', 0],
  ['2027-04-08', '29 Shawwal 1448', 0],
  ['2027-04-09', '2 Dhu al-Qadah 1448', 0],
  ['2027-01-09', "1 Sha'ban 1448", 1],
  ['2027-02-07', "30 Sha'ban 1448", 5],
]
test.each(shown)('with a Ramadan of their own, %s is %s', (day, label, moonShift) => {
  const date = islamicDate(day, { ramadan: long, moonShift })
  expect(date && islamicLabel(date)).toBe(label)
})

test('days have their marks, and a hard day fewer', () => {
  const keys = (day: string, options = {}) => islamicMarks(day, { ramadan: open, ...options }).map(({ key }) => key)
  const [friday] = Array.from({ length: 30 }, (_, at) => shiftDay('2027-02-28', at)).filter(
    (day) => fastDayOn(open, day) === 20,
  )
  expect(keys(friday ?? '')).toEqual(['qadr'])
  expect(keys(friday ?? '', { heavy: true })).toEqual([])
  expect(keys('2027-02-12')).toEqual(['jumuah'])
  expect(keys('2027-02-09')).toEqual(['ramadan_first'])
  expect(keys('no day')).toEqual([])
})

const days: [year: RamadanYear, date: string, title: string | null, night: number | null, question: number | null][] = [
  [open, '2027-02-07', null, null, null],
  [open, '2027-02-08', 'Ramadan begins tomorrow', 1, 1],
  [open, '2027-02-09', 'Ramadan, day 1', 2, 2],
  [open, '2027-03-09', 'Ramadan, day 29', 30, 30],
  [open, '2027-03-10', 'Ramadan, day 30', null, null],
  [open, '2027-03-11', 'Eid mubarak', null, null],
  [short, '2027-03-09', 'Ramadan, day 29', null, null],
  [short, '2027-03-10', 'Eid mubarak', null, 30],
  [long, '2027-03-11', 'Eid mubarak', null, null],
]
test.each(days)('%p: %s', (year, date, title, night, question) => {
  expect([stripTitle(year, date), nightOn(year, date)]).toEqual([title, night])
  expect(questionOn(year, date, false)?.question.id ?? null).toBe(question)
})

test('the moon is asked for on three evenings, and Eid on the last two', () => {
  const moon = (date: string, hour: number, ...notYet: string[]) => isMoonDue(1448, false, { date, hour, notYet })
  expect([moon('2027-02-07', 16), moon('2027-02-07', 17), moon('2027-02-09', 23), moon('2027-02-10', 17)]).toEqual([
    false,
    true,
    true,
    false,
  ])
  expect(moon('2027-02-07', 17, '2027-02-07')).toBe(false)
  const eid = (date: string, ...notYet: string[]) => eidDue(open, { date, hour: 17, notYet })
  expect(eid('2027-03-09')).toEqual({ due: true, canWait: true })
  expect(eid('2027-03-09', '2027-03-09')).toEqual({ due: false, canWait: false })
  expect(eid('2027-03-10')).toEqual({ due: true, canWait: false })
  expect(eidDue(short, { date: '2027-03-09', hour: 17, notYet: [] }).due).toBe(false)
  expect([isYourRamadanDue(short, '2027-03-09', 16), isYourRamadanDue(short, '2027-03-09', 17)]).toEqual([false, true])
})

test('a first fast is expected for half a century, and one far from it is asked about again', () => {
  expect([1447, 1448, 1500, 1501].map(expectedFirstFast)).toEqual([null, '2027-02-08', '2077-07-21', null])
  expect([ramadanNear('2026-12-09'), ramadanNear('2026-12-10')?.hijriYear]).toEqual([null, 1448])
  expect([needsCheck(1448, '2027-02-11'), needsCheck(1448, '2027-02-12'), needsCheck(1448, '')]).toEqual([
    false,
    true,
    false,
  ])
  const notStarted = ['2027-02-09', '2027-02-10', '2027-03-10', '2027-03-11'].map((day) =>
    isNotStarted(1448, false, day),
  )
  expect(notStarted).toEqual([false, true, true, false])
})

test('from Eid on, the next Ramadan is the one to come', () => {
  const toCome = ['2026-12-30', '2027-03-09', '2027-03-10'].map((day) => ramadanToCome([short], day)?.firstFastOn)
  expect(toCome).toEqual(['2027-02-09', '2027-02-09', '2028-01-28'])
})

test('a hard day asks nothing that touches loss', () => {
  const ids = [1, 10, 12, 23].map((night) => [questionOfNight(night, false)?.id, questionOfNight(night, true)?.id])
  expect(ids).toEqual([
    [1, 1],
    [10, 31],
    [12, 32],
    [23, 33],
  ])
  expect(ramadanLine({ fasting: 'fasted', taraweeh: true, quranPages: 1 })).toBe('Fasted, taraweeh, read 1 page')
  expect(ramadanLine({ fasting: 'not_today', taraweeh: false, quranPages: 0 })).toBeNull()
})
