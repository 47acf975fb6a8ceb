import { paper } from '@/core/look/notebook'
import { HABIT_IDEAS } from './ideas'
import { HABIT_COLORS, HABIT_ICONS, habitEmoji, habitHex, iconForName } from './looks'

test.each([
  ['   ', null],
  ['Drink water', 'Droplet'],
  ['8,000 steps', 'Footprints'],
  ['10 push ups', 'Dumbbell'],
  ['Pushups', 'Dumbbell'],
  ['Morning walk', 'Footprints'],
  ['Read before sleep', 'BookOpen'],
  ['Running', null],
  ['Breakfast', 'Apple'],
  ['No sugary drinks', null],
  ['Quit smoking', 'Flame'],
  ['Meditation', 'Brain'],
])('%j suggests %s', (name, icon) => {
  expect(iconForName(name)).toBe(icon)
})

test('an unknown icon is a target, and amber follows the look', () => {
  expect([habitEmoji('Leaf'), habitEmoji('Rocket'), habitEmoji(null)]).toEqual(['🍃', '🎯', '🎯'])
  const { day, night } = paper
  expect([habitHex(night, 'amber'), habitHex(day, 'teal'), habitHex(day, 'action')]).toEqual([
    night.amber,
    day.amber,
    '#3D978B',
  ])
})

test('every idea can be drawn and told apart', () => {
  const ideas = HABIT_IDEAS.flatMap((category) => category.ideas)
  expect(new Set(ideas.map(({ key }) => key)).size).toBe(59)
  for (const { icon, color, kind, target } of ideas) {
    expect(HABIT_ICONS.map(({ name }) => name)).toContain(icon)
    expect(HABIT_COLORS.map(({ name }) => name)).toContain(color)
    expect(target !== undefined).toBe(kind === 'count')
  }
})
