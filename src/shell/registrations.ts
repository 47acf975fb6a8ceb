import type { OutboxSender } from '@/core/data/outbox'
import type { NoticeTap } from '@/platform/notifications'

/**
 * What the shell calls in the features, one line a feature. The code behind a line is loaded when it is first called,
 * so that the first screen waits for none of it:
 *
 *   (userId) => import('@/features/habits/reminders').then((habits) => habits.syncHabitReminders(userId)),
 */
type Registrations = {
  /** Follow who is signed in: an empty id is nobody. */
  person: ((userId: string, before: string) => Promise<unknown>)[]
  /** Send what waited on the phone for a connection, by the kind of write. */
  senders: Record<string, OutboxSender>
  /** Lay reminders anew, when somebody is signed in and whenever the app comes to the front. */
  reminders: ((userId: string) => Promise<unknown>)[]
  /** Lay anew what went because quiet mode was turned on or off. */
  afterQuiet: ((userId: string) => Promise<unknown>)[]
  /** Take a tap on a notification's own button: true when no screen is to open. */
  noticeButtons: ((tap: NoticeTap) => Promise<boolean>)[]
  /** Called when the person leaves the app. */
  leaving: (() => Promise<unknown>)[]
}

export const registrations: Registrations = {
  person: [
    async (userId) => userId && (await import('@/features/notifications/push-token')).registerPushToken(userId),
    async (userId) =>
      (await import('@/features/notifications/quiet-mode')).afterQuietChange(() => {
        for (const lay of registrations.afterQuiet) if (userId) lay(userId).catch(() => {})
      }),
    (userId, before) =>
      import('@/features/friends/birthday-reminders').then((friends) => friends.followFriendReminders(userId, before)),
    (userId) => import('@/features/accounts/deletion/unfinished').then((leaving) => leaving.finishDeletions(userId)),
  ],
  senders: {
    checkin: (...write) => import('@/features/moods/checkin-store').then((checkins) => checkins.sendCheckin(...write)),
    diary_page: (...write) => import('@/features/journal/page-store').then((journal) => journal.sendPage(...write)),
  },
  reminders: [(userId) => import('@/features/habits/reminders').then((habits) => habits.syncHabitReminders(userId))],
  afterQuiet: [
    (userId) => import('@/features/habits/reminders').then((habits) => habits.syncHabitReminders(userId)),
    (userId) =>
      import('@/features/friends/birthday-reminders').then((friends) => friends.syncBirthdayReminders(userId)),
  ],
  noticeButtons: [],
  leaving: [],
}
