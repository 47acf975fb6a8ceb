import { laidNotices } from '@/platform/notifications'
import { store } from '@/platform/store'
import {
  cleanSkinPhotoNudge,
  nextWeeklyDates,
  saveSkinPhotoNudge,
  skinPhotoNudgeLine,
  syncSkinPhotoNudge,
} from './photo-reminder'

const sunday = { on: true, weekday: 0, hour: 9, minute: 0 }

// The 8th of March 2026 is a Sunday.
test.each([
  ['an hour before', new Date(2026, 2, 8, 8), 8],
  ['at that very minute', new Date(2026, 2, 8, 9), 15],
  ['on a Wednesday', new Date(2026, 2, 4, 12), 8],
])('%s the next Sunday at nine is found', (_, now, date) => {
  expect(nextWeeklyDates(now, sunday, 4)).toEqual([0, 7, 14, 21].map((later) => new Date(2026, 2, date + later, 9)))
})

test('a setting that makes no sense falls back field by field', () => {
  expect(cleanSkinPhotoNudge({ on: true, weekday: 7, hour: '7', minute: 61 })).toEqual(sunday)
  expect(cleanSkinPhotoNudge({ on: 'true', weekday: 3 })).toMatchObject({ on: false, weekday: 3 })
  expect(skinPhotoNudgeLine({ on: true, weekday: 6, hour: 0, minute: 5 })).toBe('Every Saturday at 12:05 am')
  expect(skinPhotoNudgeLine(cleanSkinPhotoNudge(null))).toBe('Off')
})

test('four weeks are laid, at another time once it was changed, and none when it is off or somebody has left', async () => {
  const laid = async () => (await laidNotices()).filter(({ identifier }) => identifier.startsWith('skin-photo:'))
  await saveSkinPhotoNudge(sunday)
  expect([await syncSkinPhotoNudge('me'), (await laid()).length]).toEqual([false, 0])

  await store.set('wendlow.browser.notices', 'granted')
  expect([await syncSkinPhotoNudge('me'), (await laid()).length]).toEqual([true, 4])
  await saveSkinPhotoNudge({ ...sunday, weekday: 2 })
  expect([await syncSkinPhotoNudge('me'), (await laid()).length]).toEqual([true, 4])
  expect([await syncSkinPhotoNudge(''), (await laid()).length]).toEqual([true, 0])
  await saveSkinPhotoNudge({ ...sunday, on: false })
  expect([await syncSkinPhotoNudge('me'), (await laid()).length]).toEqual([true, 0])
})
