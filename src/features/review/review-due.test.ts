import { leaveOut, loadReviewPhone, loadWeekOn, putOffToTomorrow, reviewDue } from './review-due'
import { saveReviewSettings } from './review-settings'

const due = async (day: string, hour: number) => reviewDue(day, hour, await loadReviewPhone())

test('the review waits from its hour to the end of its day, or on the day to which it was put off', async () => {
  const week = '2026-01-05'
  expect([await due('2026-01-11', 18), await due('2026-01-10', 20)]).toEqual([null, null])
  expect(await due('2026-01-11', 19)).toEqual({ week, wasPutOff: false })

  await putOffToTomorrow('2026-01-11', week)
  expect([await due('2026-01-11', 20), await due('2026-01-13', 20)]).toEqual([null, null])
  expect(await due('2026-01-12', 0)).toEqual({ week, wasPutOff: true })

  await leaveOut(week)
  expect(await due('2026-01-12', 9)).toBeNull()
  expect(await due('2026-01-18', 19)).toEqual({ week: '2026-01-12', wasPutOff: false })
})

test('a review that is put off from a Thursday to the Friday is still about the week before', async () => {
  await saveReviewSettings({ weekday: 4, hour: 8, remind: true })
  const week = '2026-02-02'
  expect(await due('2026-02-12', 8)).toEqual({ week, wasPutOff: false })
  await putOffToTomorrow('2026-02-12', week)
  expect(await due('2026-02-13', 7)).toEqual({ week, wasPutOff: true })
  expect([await loadWeekOn('2026-02-13'), await loadWeekOn('2026-02-14')]).toEqual([week, '2026-02-09'])
})
