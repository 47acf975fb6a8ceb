import type { Joins } from '@/core/joins'

export default {
  session: (userId, before) =>
    Promise.all([
      userId === before || import('./deletion/unfinished').then((leaving) => leaving.finishDeletions(userId)),
      userId && import('./sign-in/browser-sign-in').then((browser) => browser.forgetBrowserSignIn()),
      import('./time-zone').then((zone) => zone.tellTimeZone(userId)),
    ]),
  leaving: async (userId) => (await import('./deletion/deletion-store')).doubtAccount(userId),
  keys: { account: ['wendlow:delete-intent'] },
} satisfies Joins
