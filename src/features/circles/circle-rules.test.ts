import { isMuted, muteLabel, muteUntil } from './circle-mutes'
import { getsPublishNote, sizeTitle } from './circle-size'
import { parseUnsaved, unsavedLine } from './create-circle'
import { sourceForHabitName } from './habit-rules'
import { questionFor } from './questions'

test('everybody in a circle is asked the same question, by the length of its list', () => {
  // Another answer would split the members of a circle between two versions of the app.
  expect(questionFor('a', 'b')).toBe('What would make tomorrow a little easier?')
  expect(questionFor('a', 'b', 'poetry')).toBe('Write one line that begins with "Still".')
  expect(questionFor('a', 'b', 'unknown' as never)).toBe(questionFor('a', 'b'))
  const week = Array.from({ length: 7 }, (_, n) => questionFor('a', `2026-05-0${n + 1}`))
  expect(new Set(week).size).toBeGreaterThan(3)
})

test.each([
  ['Walk and read', 'walk'],
  ['Sidewalk chalk', null],
  ['No phone after 11', null],
  ['Running', 'workout'],
  ['Read 10 pages', 'reading'],
  ['Diary page', 'writing'],
])('%s is ticked by %s', (name, source) => {
  expect(sourceForHabitName(name)).toBe(source)
})

test('sizes say what they hold, and which circles hear of every shared page', () => {
  const group = { mode: 'group', cap: 30 } as const
  expect([sizeTitle({ mode: 'close', cap: 8 }), sizeTitle(group), sizeTitle({ ...group, cap: 50 })]).toEqual([
    'Close (2 to 8)',
    'Group (up to 30 for now)',
    'Group (9 to 50)',
  ])
  expect([getsPublishNote(null, 8), getsPublishNote(group, 5), getsPublishNote(null, 9)]).toEqual([true, false, false])
})

test('what did not save is said on the new page', () => {
  expect(unsavedLine(parseUnsaved('kind,size,habit,colour'))).toBe(
    "Your circle is made, but what it's for, its size and the daily habit didn't save. You can set them here.",
  )
  expect(unsavedLine(parseUnsaved('size'))).toMatch(/but its size didn't save\. You can set it here\.$/)
  expect(unsavedLine(parseUnsaved(undefined))).toBeNull()
})

test('a mute ends by itself', () => {
  const now = new Date(2026, 4, 5, 10, 30)
  const label = (until: string | null) => muteLabel(until, now)
  expect(label(muteUntil(8, now))).toMatch(/^Muted until .*30/)
  expect(label(muteUntil(168, now))).toBe('Muted until Tue')
  expect(label(muteUntil(null))).toBe('Muted')
  expect([null, '', 'soon', now.toISOString()].map((until) => isMuted(until, now) || label(until))).toEqual([
    '',
    '',
    '',
    '',
  ])
})
