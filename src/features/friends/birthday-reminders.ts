import { within } from '@/core/cut-text'
import { layNudges } from '@/features/notifications/nudges'
import { noticePermission } from '@/platform/notifications'
import { birthdayReminderText, type FriendPage, nextBirthday } from './friend-rules'
import { listFriends } from './friends-store'

const KEYS = 'birthday:'
const HORIZON_MS = 3_888_000_000
const DAYS_BEFORE = { day_of: 0, day_before: 1, week_before: 7 }

/** When a page's next reminder is due, at nine in the morning; null when it has none or its moment is gone. */
export function reminderTime(page: FriendPage, now: Date): Date | null {
  const birthday = nextBirthday(page, now)
  if (!birthday || !page.birthday_remind || page.put_away_at || page.in_memory) return null
  const at = new Date(birthday)
  at.setDate(at.getDate() - DAYS_BEFORE[page.birthday_remind])
  at.setHours(9, 0, 0, 0)
  return at > now && at.getTime() <= now.getTime() + HORIZON_MS ? at : null
}

/** Lays every birthday reminder of whoever is signed in. While the book can't be read, those that are laid stay. */
export const syncBirthdayReminders = (uid: string): Promise<unknown> =>
  layNudges(KEYS, async () => {
    if (!uid || !(await noticePermission()).granted) return []
    const friends = await listFriends(uid)
    if (friends.state !== 'ready') return null
    const now = new Date()
    return friends.value.flatMap((page) => {
      const at = reminderTime(page, now)
      if (!at || !page.birthday_remind) return []
      const text = birthdayReminderText(within(page.name), page.birthday_remind)
      const content = { ...text, data: { url: `/friend/${page.id}` } }
      return { kind: 'birthday' as const, own: true, key: `${KEYS}${page.id}`, at, content }
    })
  })
