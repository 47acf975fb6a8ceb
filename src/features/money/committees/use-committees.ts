import { withValue } from '@/core/data/answer'
import { useLoad } from '@/core/data/use-load'
import { useAction } from '@/ui/screen-kit'
import { usePrefs } from '../prefs-store'
import type { Committee } from './committee-rules'
import { endCommittee, loadCommittees, setTurnPaid } from './committees-store'

const FAILED = { otherwise: "That didn't save. Try again." }

/** Committees as they are loaded, and what is written about those that stand there. */
export function useCommittees(uid: string, today: string) {
  const prefs = usePrefs()
  const list = useLoad(
    `money-committees:${uid}`,
    () => loadCommittees(uid),
    ['money_committees', 'money_committee_paid'],
    'money-committees',
  )
  const cards = useAction({ perKey: true, form: `money committees ${uid}` })
  const committees = list.data?.state === 'ready' ? list.data.value : null
  const settings = prefs.data?.state === 'ready' ? prefs.data.value : null
  const change = (update: (all: Committee[]) => Committee[]) => list.change((data) => withValue(data, update))
  const all = [prefs, list]

  return {
    committees,
    settings,
    isMissing: list.data?.state === 'missing' || prefs.data?.state === 'missing',
    currency: settings?.currency ?? committees?.at(-1)?.currency ?? 'PKR',
    load: {
      // A new one is in the currency of the settings: nothing is added before those are known.
      data: prefs.data && list.data,
      failed: prefs.failed || list.failed,
      refreshing: all.some(({ refreshing }) => refreshing),
      savedAt: list.savedAt ?? prefs.savedAt,
      reload: () => Promise.all(all.map(({ reload }) => reload())),
      refresh: () => Promise.all(all.map(({ refresh }) => refresh())),
    },
    cards,
    added: (added: Committee) => change((known) => [...known.filter(({ id }) => id !== added.id), added]),
    markPaid: ({ id, paid }: Committee, turn: number) => {
      const isPaid = paid.includes(turn)
      const others = paid.filter((one) => one !== turn)
      const next = isPaid ? others : [...others, turn].sort((a, b) => a - b)
      return cards.run(id, () => setTurnPaid(uid, id, turn, isPaid ? null : today), {
        failed: FAILED,
        feel: 'none',
        after: () => change((known) => known.map((one) => (one.id === id ? { ...one, paid: next } : one))),
      })
    },
    end: ({ id }: Committee) =>
      void cards.run(id, () => endCommittee(id), {
        failed: FAILED,
        after: () => change((known) => known.filter((one) => one.id !== id)),
      }),
  }
}

export type Committees = ReturnType<typeof useCommittees>
