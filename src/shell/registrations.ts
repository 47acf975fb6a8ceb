import type { Joins } from '@/core/joins'

type Files = { keys: () => string[]; (key: string): { default: Joins } }
declare const require: { context: (folder: string, deep: boolean, names: RegExp) => Files }

const files = require.context('../features', true, /\/joins\.ts$/)
const joins = files.keys().map((key) => files(key).default)

const all = <K extends keyof Joins>(what: K): NonNullable<Joins[K]>[] =>
  joins.map((join) => join[what]).filter((given) => given !== undefined)

const afterQuiet = all('afterQuiet')

/** What the shell calls in the features. */
export const registrations = {
  person: [
    ...all('person'),
    async (userId: string) =>
      (await import('@/features/notifications/quiet-mode')).afterQuietChange(() => {
        for (const lay of afterQuiet) if (userId) lay(userId).catch(() => {})
      }),
  ],
  senders: Object.assign({}, ...all('senders')) as NonNullable<Joins['senders']>,
  reminders: all('reminders'),
  noticeButtons: all('noticeButtons'),
  leaving: all('leaving'),
}
