import { useState } from 'react'
import { withValue } from '@/core/data/answer'
import { useChanges } from '@/core/data/use-changes'
import { useLeftWords } from '@/core/data/use-left-words'
import { useLoad } from '@/core/data/use-load'
import { useToday } from '@/core/day/use-today'
import { shiftDay } from '@/core/days'
import { useUserId } from '@/core/session/session'
import { useAction } from '@/ui/screen-kit'
import { feelOf } from '../feels'
import { type CheckinWords, deleteCheckin, loadPlanCheckins, type PlanCheckin, saveCheckin } from './checkins-store'
import { notSaved } from './not-saved'

const DAYS = 7
const EMPTY: CheckinWords = { feel: null, note: '' }
const FAILED = {
  'plan_checkins:ahead': "Not saved. That day hasn't begun anywhere yet: is your phone's date right?",
  otherwise: 'Not saved. Check your connection and try again.',
}

export const checkinKey = (uid: string, planId: string, day: string) =>
  `wendlow:plan-checkin:draft:${uid}:${planId}:${day}`

/** A plan's check-ins of the last days, and the form for one's own. */
export function usePlanCheckins(planId: string) {
  const uid = useUserId()
  const today = useToday()
  const load = useLoad(
    uid ? `plan-checkins:${uid}:${planId}` : null,
    // For others it may be tomorrow already.
    () => loadPlanCheckins(planId, shiftDay(today, 1 - DAYS), shiftDay(today, 1)),
    ['plan_checkins'],
    `plan-checkins:${planId}`,
  )

  // Words that were begun before midnight are about that day, also where the app was closed over night.
  const [day, setDay] = useState(today)
  const yesterday = shiftDay(today, -1)
  const draftKey = (of: string) => checkinKey(uid, planId, of)
  useLeftWords(draftKey(yesterday), () => setDay(yesterday))
  // At midnight the oldest day goes, and the form stays where it is.
  const rows = load.data?.state === 'ready' ? load.data.value.filter(({ date }) => date > shiftDay(today, -DAYS)) : null
  const own = rows?.find(({ userId, date }) => userId === uid && date === day) ?? null
  const action = useAction({ form: draftKey(day) })
  const removing = useAction({ perKey: true })
  const form = useChanges(draftKey(day), own ? { feel: feelOf(own.feel).feel, note: own.note ?? '' } : EMPTY)
  const begun = Object.keys(form.changes).length > 0
  const [changing, setChanging] = useState(false)
  if (day !== today && form.ready && !begun && !action.busy) setDay(today)
  const show = (update: (rows: PlanCheckin[]) => PlanCheckin[]) => load.change((now) => withValue(now, update))

  const save = () => {
    const write = async () => {
      const words = form.value
      const saved = await form.save((_changes, seen) => saveCheckin({ planId, uid, date: day }, words, seen))
      if (saved.state !== 'ready') return notSaved(saved, FAILED)
      const { value } = saved
      if (value) show((now) => newest([value, ...now.filter(({ id }) => id !== value.id)]))
      return null
    }
    return action.run('save', write, { close: () => setChanging(false) })
  }

  async function remove(row: PlanCheckin) {
    const without = (now: PlanCheckin[]) => now.filter(({ id }) => id !== row.id)
    show(without)
    const gone = await removing.run(row.id, () => deleteCheckin(row.id), { failed: "That didn't delete. Try again." })
    show((now) => (gone ? without(now) : newest([...without(now), row])))
  }

  return {
    uid,
    today,
    day,
    /** Null while nothing is known, and on a server without them. */
    rows,
    failed: load.failed && !load.savedAt,
    reload: load.reload,
    own,
    changing: changing || begun,
    form,
    action,
    error: action.error ?? removing.error,
    begin: () => setChanging(true),
    cancel: () => {
      setChanging(false)
      action.say(null)
      void form.drop()
    },
    save,
    remove,
  }
}

export type Checkins = ReturnType<typeof usePlanCheckins>

/** As the server sorts them. */
const newest = (rows: PlanCheckin[]): PlanCheckin[] =>
  [...rows].sort((a, b) => b.date.localeCompare(a.date) || Date.parse(b.createdAt) - Date.parse(a.createdAt))
