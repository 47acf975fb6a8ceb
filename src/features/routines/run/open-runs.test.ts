import { isoDay, shiftDay } from '@/core/days'
import { backToRun, holdRun } from './open-runs'

test('a notice leads back to the newest run of its routine, unless its path names a day that is over', () => {
  const today = isoDay(new Date())
  const way: string[] = []
  const runs = [
    ['tea', today],
    ['tea', null],
    ['tea', shiftDay(today, -1)],
    ['walk', shiftDay(today, -1)],
  ] as const
  const leave = runs.map(([routineId, day]) => holdRun({ routineId, day, comeBack: () => way.push(`${day}`) }))
  expect([backToRun('tea'), backToRun('walk'), backToRun(undefined)]).toEqual([true, false, false])
  leave[1]?.()
  backToRun('tea')
  expect(way).toEqual(['null', today])
})
