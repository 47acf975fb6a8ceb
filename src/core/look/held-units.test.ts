import { withinOurs } from '../cut-text'
import { withHeldUnits } from './held-units'

const held = (children: Parameters<typeof withHeldUnits>[0]) =>
  String(withHeldUnits(children)).replaceAll('\u00a0', '_')

test('a number stays with its unit, and with nothing else', () => {
  expect(held('Gym: Pull day, 3 exercises, 49 min · Easy')).toBe('Gym: Pull day, 3_exercises, 49_min · Easy')
  expect(held('Slept 7 h 15 min')).toBe('Slept 7_h 15_min')
  expect(held('3 × 8 at 32.5 kg, 5:56 am')).toBe('3 × 8 at 32.5_kg, 5:56_am')
  expect(held('At 5 I meet 3 men, 2 m apart. 10 ducks, 4 hens')).toBe('At 5 I meet 3 men, 2_m apart. 10 ducks, 4 hens')
  expect(held('Page 412 of 880 pages, 1 day before 25 December')).toBe(
    'Page 412 of 880_pages, 1_day before 25_December',
  )
  expect(held([12, ' min'])).toBe('12_min')
})

test('words in Urdu stay in their part of a line of ours, and nothing is done to a line in Urdu', () => {
  const marked = (line: string) => line.replace(/\[/g, '\u200e\u2068').replace(/\]/g, '\u2069')
  expect(held('صبح · قسط 3 · 28%')).toBe(marked('[صبح] · [قسط 3] · 28%'))
  const asTheyAre = ['آج office میں', 'صبح · شام', 'Morning · 28%', 'آج کے کام:\nصبح · 3 کام']
  for (const line of asTheyAre) expect(held(line)).toBe(line)
  expect(withinOurs('امینا گل said yes to صبح، شام.')).toBe(marked('[امینا گل] said yes to [صبح، شام].'))
})
