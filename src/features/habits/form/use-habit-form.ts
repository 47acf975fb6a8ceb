import { chosenAmong } from '@/core/data/chosen'
import { useChanges } from '@/core/data/use-changes'
import { useDraft } from '@/core/data/use-draft'
import { heldUnder } from '@/core/data/use-held'
import { t } from '@/core/look/texts'
import type { Habit } from '@/features/habit-rows/habits-store'
import type { HabitExtras } from '@/features/habits/kinds-store'
import { type HabitsPage, placeAtEnd } from '@/features/habits/list/list-rules'
import { saveHabit } from '@/features/habits/list/page-store'
import type { Action } from '@/ui/screen-kit'
import { draftOf, EMPTY_DRAFT, fieldsOf, type HabitDraft, isComplete, savedAs } from './draft-rules'

export type SavedHabit = {
  habit: Habit
  extras: HabitExtras | null
  isNew: boolean
  /** The server lacks plans and cues, which the form offered. */
  plain: boolean
}

export type Form = {
  uid: string
  page: HabitsPage
  /** Of the screen, whose "Cancel" waits for it. */
  action: Action
  onSaved: (saved: SavedHabit) => void
}

const offeredBy = (page: HabitsPage) => ({
  plans: page.planLinkReady,
  cues: page.cueReady,
  kinds: page.extras !== null,
})

/** Under which the form of a habit is kept, or that of a new one. */
export const habitFormKey = (uid: string, habitId?: string) =>
  `wendlow:habit:draft:${uid}${habitId ? `:${habitId}` : ''}`

/** A new habit as it is typed, and its saving. It stays half typed while the form is closed. */
export function useNewHabit({ uid, page, action, onSaved }: Form, onArrived: () => void) {
  const draft = useDraft(habitFormKey(uid), EMPTY_DRAFT, 'habits', ({ isAwaited }) => {
    if (isAwaited) onArrived()
    action.say(null)
  })
  const offered = offeredBy(page)
  // A plan that has gone since, or can't be shown, takes no habit: its buddies would see the ticks.
  const value = { ...draft.value, planId: chosenAmong(page.plans, draft.value.planId)?.id ?? null }

  const save = () => {
    const sent = value
    if (!isComplete(sent)) return
    const place = placeAtEnd(page.habits)
    let made = { id: '', isPlain: false }
    const write = (_: HabitDraft, newId: string) => saveHabit({ newId, uid, place, fields: fieldsOf(sent, offered) })
    const send = async () => {
      const saved = await draft.save(write)
      if (saved.state === 'ready') made = saved.value
      return saved
    }
    void action.run('save', send, {
      failed: t('habits.saveFailed'),
      after: () => {
        const base = { id: made.id, createdAt: new Date().toISOString(), sortOrder: place, logs: [] }
        onSaved({ ...savedAs(sent, base), isNew: true, plain: made.isPlain })
      },
    })
  }
  return { value, ready: draft.ready, change: draft.change, offered, action, save }
}

/** "Cancel" over a habit's open form: a later save mustn't send what was taken back. */
export const dropChanges = (uid: string, habitId: string) =>
  void heldUnder<{ drop: () => Promise<void> }>(habitFormKey(uid, habitId))?.drop()

/** Changes of a habit as they are typed, and their saving. What the form leaves alone may change elsewhere meanwhile. */
export function useHabitChanges({ uid, page, action, onSaved }: Form, habit: Habit) {
  const known = page.extras?.get(habit.id)
  const row = draftOf(habit, known)
  const form = useChanges(habitFormKey(uid, habit.id), row)
  const offered = offeredBy(page)

  const save = () => {
    const sent = form.value
    if (!isComplete(sent)) return
    let plain = false
    const write = async () => {
      const saved = await form.save((_changes, seen) => {
        const before = seen.map((one) => fieldsOf({ ...row, ...seen[0], ...one }, offered))
        return saveHabit({ id: habit.id, fields: fieldsOf(sent, offered), seen: before })
      })
      plain = saved.state === 'ready' && !!saved.value?.isPlain
      return saved
    }
    void action.run('save', write, {
      failed: t('habits.saveFailed'),
      after: () => onSaved({ ...savedAs(sent, habit, known), isNew: false, plain }),
    })
  }
  return { value: form.value, ready: form.ready, change: form.change, offered, action, save, stored: form }
}

type Changing = ReturnType<typeof useHabitChanges>
/** `stored` is there for a habit that is. */
export type HabitFormState = Omit<Changing, 'stored'> & Partial<Pick<Changing, 'stored'>>
