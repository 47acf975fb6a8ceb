import type { RoutineAway } from '../away-rules'
import type { Routine } from '../routine-rules'
import { fadeLine, sectionsOf } from './home-rules'

const routine = (id: string, part: Routine['part'], days: number[] = []): Routine => ({
  id,
  name: id,
  part,
  kind: 'routine',
  emoji: null,
  anchor: null,
  days,
  remindAt: null,
  sortOrder: 0,
  archivedAt: null,
  createdOn: '2026-01-01',
  steps: [],
})

const WEDNESDAY = '2026-12-23'

test('the part of the day that it is comes first, and each routine stands in one section', () => {
  const routines = [
    routine('tea', 'anytime'),
    routine('wake', 'morning'),
    routine('wind down', 'evening'),
    routine('reset', 'anytime', [0]),
    routine('gym', 'morning'),
  ]
  const away: RoutineAway = {
    id: 'a',
    routineId: 'gym',
    kind: 'away',
    reason: 'ill',
    startsOn: WEDNESDAY,
    endsOn: WEDNESDAY,
  }
  const names = (hour: number) => {
    const { due, resting, others } = sectionsOf(routines, [away], WEDNESDAY, hour)
    return [due.flatMap((group) => group.routines), resting, others].map((list) => list.map(({ id }) => id))
  }
  expect(names(14)).toEqual([['wake', 'wind down', 'tea'], ['gym'], ['reset']])
  expect(names(15)[0]).toEqual(['wind down', 'wake', 'tea'])
})

test.each([
  ['After lunch.', 'after lunch'],
  ['I wake up!!', 'I wake up'],
  ["I'm home", "I'm home"],
  ['In bed', 'in bed'],
])('the moment "%s" is told as "%s"', (anchor, told) =>
  expect(fadeLine(anchor)).toBe(
    `You've been doing this ${told}. Keep the reminder, or let your moment be the reminder?`,
  ),
)
