import type { Joins } from '@/core/joins'
import { type Notice, noticePath } from '@/core/notices'

const profile = ({ actorUsername }: Notice) => noticePath('u', actorUsername)

export default {
  session: (userId, before) =>
    Promise.all([
      userId === before || import('./deletion/unfinished').then((leaving) => leaving.finishDeletions(userId)),
      userId && import('./settings/left-presses').then((left) => left.sendLeftPresses(userId)),
      userId && import('./sign-in/browser-sign-in').then((browser) => browser.forgetBrowserSignIn()),
      import('./time-zone').then((zone) => zone.tellTimeZone(userId)),
    ]),
  leaving: async (userId) => (await import('./deletion/deletion-store')).doubtAccount(userId),
  senders: { day_choice: async () => (await import('@/core/day/day-settings')).sendDayChoice },
  keys: { account: ['wendlow:delete-intent'] },
  notices: {
    followed: { icon: 'person-add', words: 'started following you', target: profile },
    friend_request: { icon: 'person-add', target: profile, targetFirst: true },
    friend_accepted: { icon: 'person-add', target: profile, targetFirst: true },
  },
} satisfies Joins
