import type { Joins } from '@/core/joins'

export default {
  person: (userId) =>
    Promise.all([
      import('./deletion/unfinished').then((leaving) => leaving.finishDeletions(userId)),
      import('./time-zone').then((zone) => zone.tellTimeZone(userId)),
    ]),
} satisfies Joins
