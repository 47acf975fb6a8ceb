import { backend } from '@/core/data/backend'
import type { DayKind } from '@/core/day/day-lines'
import { readDay } from '@/core/day/day-rows'
import { newPerson } from '../../../backend/testing'
import { saveProfile, setWeightOnDay } from './body-store'
import { chosenMetrics, type DayMetric, healthSentence, withoutCalories } from './day-line-rules'
import source from './day-source'

const linesOf = (userId: string, day: string) => readDay(userId, day, [source])(source)

const day = '2026-03-10'

const sentences: [type: string, value: number, text: string | null][] = [
  ['steps', 8412, '8,412 steps'],
  ['resting_heart_rate', 58.6, 'Resting heart rate 59'],
  ['weight_kg', 71.25, 'Weighed 71.3 kg'],
  ['water_litres', 1.5, 'Drank 1.5 L of water'],
  ['calories', 2100, '2,100 kcal'],
  ['screen_time_min', 95, '95 min of screen time'],
  ['steps', Number.NaN, null],
]

test.each(sentences)('%s %s', (metric_type, value, text) => {
  expect(healthSentence({ metric_type, value, unit: null, custom_label: null })).toBe(text)
})

test('lines from before calories were hidden lose them, and no others do', () => {
  const line = (kind: DayKind, text: string) => ({ id: text, kind, at: null, emoji: '', text })
  const lines = [
    line('meal', 'Lunch: Egg, Tea · 1,220 kcal counted'),
    line('meal', 'Dinner: 200 kcal bar'),
    line('health', '2,100 kcal'),
    line('todo', 'Burn · 200 kcal'),
  ]
  expect(withoutCalories(lines).map(({ text }) => text)).toEqual([
    'Lunch: Egg, Tea',
    'Dinner: 200 kcal bar',
    'Burn · 200 kcal',
  ])
})

test('a number of somebody’s own needs a name', () => {
  const own = { metric_type: 'custom', value: 3.456, unit: 'km', custom_label: 'Swam' }
  expect(healthSentence(own)).toBe('Swam: 3.46 km')
  expect(healthSentence({ ...own, unit: null })).toBe('Swam: 3.46')
  expect(healthSentence({ ...own, custom_label: null })).toBeNull()
})

const metric = (metric_type: string, source: string, value: number, custom_label: string | null = null): DayMetric => ({
  id: `${value}`,
  metric_type,
  source,
  value,
  unit: null,
  custom_label,
  created_at: '2026-03-10T12:00:00Z',
})

const of = (metric_type: string, phone_id: string, value: number, clock: string): DayMetric => ({
  ...metric(metric_type, 'health_connect', value),
  phone_id,
  measured_at: `2026-03-10T${clock}:00Z`,
})

const choices: [name: string, newestFirst: DayMetric[], values: number[]][] = [
  ['steps: the phone counts', [metric('steps', 'manual', 9), metric('steps', 'health_connect', 5)], [5]],
  ['steps: not when it counted none', [metric('steps', 'health_connect', 0), metric('steps', 'manual', 9)], [9]],
  ['weight: the person knows', [metric('weight_kg', 'health_connect', 70), metric('weight_kg', 'quick_log', 71)], [71]],
  [
    'steps: of two phones the one that was carried, sleep too',
    [
      of('steps', 'drawer', 40, '23:00'),
      of('steps', 'pocket', 9000, '20:00'),
      of('sleep_hrs', 'drawer', 2, '23:00'),
      of('sleep_hrs', 'pocket', 7, '20:00'),
    ],
    [9000, 7],
  ],
  [
    'weight: of two phones the later measurement',
    [of('weight_kg', 'old', 72, '07:00'), of('weight_kg', 'new', 70, '08:00')],
    [70],
  ],
  [
    'steps: of copies without a phone the newest',
    [metric('steps', 'health_connect', 5), metric('steps', 'health_connect', 9)],
    [5],
  ],
  ['the newest of its source', [metric('weight_kg', 'manual', 72), metric('weight_kg', 'manual', 71)], [72]],
  [
    'one line each of their own numbers',
    [
      metric('custom', 'manual', 1, 'Swam'),
      metric('custom', 'manual', 2, 'Rowed'),
      metric('custom', 'manual', 3, 'Swam'),
    ],
    [1, 2],
  ],
]

test.each(choices)('%s', (_name, newestFirst, values) => {
  expect(chosenMetrics(newestFirst).map(({ value }) => value)).toEqual(values)
})

test("a day's health as the server has it", async () => {
  const me = await newPerson()
  await backend.auth.signInWithPassword(me)
  const time = (date: string, clock: string) => new Date(`${date}T${clock}:00`).toISOString()
  await Promise.all([
    backend.from('water_logs').insert([
      { local_date: day, ml: 1000 },
      { local_date: day, ml: 250 },
    ]),
    backend.from('sleep_logs').insert([
      { local_date: day, bed_at: time('2026-03-09', '23:00'), wake_at: time(day, '06:30'), quality: 4 },
      { local_date: day, bed_at: time('2026-03-08', '23:00'), wake_at: time(day, '06:30') },
      // Closed by mistake right away, and typed the morning after.
      { local_date: day, bed_at: time(day, '23:00'), wake_at: time(day, '23:30') },
    ]),
    backend.from('sleep_logs').insert({
      local_date: '2026-03-11',
      bed_at: time(day, '23:00'),
      wake_at: time('2026-03-11', '07:00'),
      is_typed: true,
    }),
    backend
      .from('fasts')
      .insert([
        { local_date: day, started_at: time('2026-03-09', '20:00'), ended_at: time(day, '12:00') },
        { started_at: time(day, '20:00') },
      ]),
    backend.from('health_metrics').insert([
      { date: day, metric_type: 'sleep_hrs', value: 7 },
      { date: day, metric_type: 'weight_kg', value: 71 },
    ]),
  ])
  const texts = async () => (await linesOf(me.id, day)).map(({ text, detail }) => [text, detail].join(' | '))
  const tools = ['Drank 1.25 L of water | ', 'Slept 7 h | 23:00 to 06:30 · Good', 'Fasted 16 h | ']
  expect(await texts()).toEqual([...tools, 'Weighed 71 kg | '])
  await saveProfile(me.id, {})
  await setWeightOnDay(me.id, false)
  expect(await texts()).toEqual(tools)
})
