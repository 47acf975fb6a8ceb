import { toDays, toStretches } from './stretches'

test('days in a row with the same word are kept as one stretch, and come back as they were', () => {
  const days = (status: string, ...dates: string[]) => dates.map((date) => ({ date, status }))
  const logs = [
    ...days('done', '2024-02-28', '2024-02-29', '2024-03-01'),
    ...days('skipped', '2024-03-02'),
    ...days('done', '2024-03-03', '2024-03-05'),
  ]
  expect(toStretches(logs)).toEqual([
    ['done', '2024-02-28', 3],
    ['skipped', '2024-03-02', 1],
    ['done', '2024-03-03', 1],
    ['done', '2024-03-05', 1],
  ])
  expect(toDays(toStretches(logs))).toEqual(logs)
})
