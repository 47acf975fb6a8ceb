import { withValue } from '@/core/data/answer'
import { useLoad } from '@/core/data/use-load'
import { toast } from '@/ui/motion-kit'
import { useAction } from '@/ui/screen-kit'
import { usePrefs } from '../prefs-store'
import type { OweRecord } from './owe-rules'
import { countSettled, loadOpen, loadSettled, removeOwe, setOweSettled } from './owe-store'

const newestFirst = (list: OweRecord[]) => [...list].sort((a, b) => b.localDate.localeCompare(a.localDate))
const without = (list: OweRecord[], id: string) => list.filter((one) => one.id !== id)

/** Lent notes as they are loaded, and what is written about those that stand there. */
export function useOwe(uid: string, today: string, showsSettled: boolean) {
  const prefs = usePrefs()
  const open = useLoad(`money-owe:${uid}`, () => loadOpen(uid), ['money_owe'], 'money-owe')
  const count = useLoad(`money-owe-count:${uid}`, () => countSettled(uid), ['money_owe'], 'money-owe-count')
  const settled = useLoad(showsSettled ? `money-owe-settled:${uid}` : null, () => loadSettled(uid), ['money_owe'])
  const rows = useAction({ perKey: true, form: `money owe ${uid}` })

  const notes = open.data?.state === 'ready' ? open.data.value : null
  const over = count.data?.state === 'ready' ? count.data.value : null
  const all = [prefs, open, count, settled]

  /** Takes a note to where it belongs by now. */
  const place = (id: string, note: OweRecord | null, more: number) => {
    const isOpen = note?.settledOn === null
    open.change((data) =>
      withValue(data, (list) => (isOpen ? newestFirst([note, ...without(list, id)]) : without(list, id))),
    )
    settled.change((data) =>
      withValue(data, (list) => (note && !isOpen ? [note, ...without(list, id)] : without(list, id))),
    )
    count.change((data) => withValue(data, (facts) => ({ ...facts, count: Math.max(0, facts.count + more) })))
  }
  const failed = { otherwise: "That didn't save. Try again." }

  return {
    prefs: prefs.data?.state === 'ready' ? prefs.data.value : null,
    isMissing: open.data?.state === 'missing' || prefs.data?.state === 'missing',
    notes,
    settled,
    settledCount: over?.count ?? 0,
    /** Before anybody has chosen one, that of the newest note. */
    currency:
      (prefs.data?.state === 'ready' ? prefs.data.value.currency : null) ??
      notes?.[0]?.currency ??
      over?.currency ??
      'PKR',
    load: {
      // New notes are in the currency of the settings: nothing is added before those are known.
      data: prefs.data && open.data && count.data,
      failed: prefs.failed || open.failed || count.failed,
      refreshing: all.some(({ refreshing }) => refreshing),
      savedAt: open.savedAt ?? prefs.savedAt,
      reload: () => Promise.all(all.map(({ reload }) => reload())),
      refresh: () => Promise.all(all.map(({ refresh }) => refresh())),
    },
    rows,
    added: (note: OweRecord) => place(note.id, note, 0),
    settle: (note: OweRecord) => {
      const settledOn = note.settledOn === null ? today : null
      return rows.run(note.id, () => setOweSettled(note.id, settledOn), {
        failed,
        // Its tick is felt by itself.
        feel: settledOn ? 'none' : 'success',
        after: () => {
          place(note.id, { ...note, settledOn }, settledOn ? 1 : -1)
          const undo = async () => {
            const undone = await setOweSettled(note.id, null)
            if (undone.state === 'ready') place(note.id, { ...note, settledOn: null }, -1)
            return undone
          }
          if (settledOn) toast.show({ text: 'Settled.', undo })
        },
      })
    },
    remove: (note: OweRecord) =>
      void rows.run(note.id, () => removeOwe(note.id), { failed, after: () => place(note.id, null, -1) }),
  }
}

export type Owe = ReturnType<typeof useOwe>
