import { cancelNudgeKeys, scheduleNudge } from '@/features/notifications/nudges'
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

let started = 0
/** The run whose reminders hold. One that began earlier, or for another person, lays no more. */
let laying = 0

/** Lays every birthday reminder anew, where the phone allows any. When the book can't be read, those that are laid stay. */
export async function syncBirthdayReminders(uid: string): Promise<void> {
  started += 1
  const mine = started
  if (!(await noticePermission()).granted) return
  const friends = await listFriends(uid)
  if (friends.state !== 'ready' || mine < laying) return
  laying = mine
  await cancelNudgeKeys(KEYS)
  const now = new Date()
  for (const page of friends.value) {
    const at = reminderTime(page, now)
    if (!at || !page.birthday_remind) continue
    if (laying !== mine) return
    const content = { ...birthdayReminderText(page.name, page.birthday_remind), data: { url: `/friend/${page.id}` } }
    await scheduleNudge('birthday', at, content, { own: true, key: `${KEYS}${page.id}` })
  }
}

/** Follows who is signed in on this phone: nobody is reminded of another person's friends. */
export async function followFriendReminders(uid: string, before: string | null): Promise<void> {
  started += 1
  laying = started
  if (!uid || (before !== null && before !== uid)) await cancelNudgeKeys(KEYS)
  if (uid) await syncBirthdayReminders(uid)
}
