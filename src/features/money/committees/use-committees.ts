import { withValue } from '@/core/data/answer'
import { useLoad } from '@/core/data/use-load'
import { useAction, useLastPress } from '@/ui/screen-kit'
import { usePrefs } from '../prefs-store'
import type { Committee } from './committee-rules'
import { endCommittee, loadCommittees, setTurnPaid } from './committees-store'

const FAILED = { otherwise: "That didn't save. Try again." }

const keyOf = (id: string, turn: number) => `${id} ${turn}`

/** Whether a turn is paid, laid over what is known of its committee. */
function withTurn(committees: Committee[], key: string, isPaid: boolean): Committee[] {
  const [id, turn] = key.split(' ')
  const marked = (paid: number[]) => {
    const others = paid.filter((one) => one !== Number(turn))
    return isPaid ? [...others, Number(turn)].sort((a, b) => a - b) : others
  }
  return committees.map((one) => (one.id === id ? { ...one, paid: marked(one.paid) } : one))
}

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
  const change = (update: (all: Committee[]) => Committee[]) => list.change((data) => withValue(data, update))
  const turns = useLastPress<boolean>('committee turns', {
    failed: FAILED,
    stored: (key, isPaid) => change((known) => withTurn(known, key, isPaid)),
  })
  const loaded = list.data?.state === 'ready' ? list.data.value : null
  const committees = loaded && [...turns.ahead].reduce((known, [key, isPaid]) => withTurn(known, key, isPaid), loaded)
  const settings = prefs.data?.state === 'ready' ? prefs.data.value : null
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
    /** Of several presses on a turn the last one counts. Answers whether that is how it stands in the end. */
    markPaid: async ({ id, paid }: Committee, turn: number) => {
      const isPaid = !paid.includes(turn)
      const write = (to: boolean) => setTurnPaid(uid, id, turn, to ? today : null)
      return (await turns.press(keyOf(id, turn), !isPaid, isPaid, write)) === isPaid
    },
    paidError: (id: string, turn: number) => turns.errorOf(keyOf(id, turn)),
    end: ({ id }: Committee) =>
      void cards.run(id, () => endCommittee(id), {
        failed: FAILED,
        after: () => change((known) => known.filter((one) => one.id !== id)),
      }),
  }
}

export type Committees = ReturnType<typeof useCommittees>
