import { useState } from 'react'
import { uuidv4 } from '@/core/ids'
import type { Habit } from '@/features/growth/growth-store'
import type { HabitExtras } from '@/features/habits/kinds-store'
import { type HabitsPage, placeAtEnd } from '@/features/habits/list/list-rules'
import { saveHabit } from '@/features/habits/list/page-store'
import { success, warn } from '@/ui/haptics'
import { changedFields, draftOf, EMPTY_DRAFT, fieldsOf, type HabitDraft, isComplete, savedAs } from './draft-rules'

export type SavedHabit = {
  habit: Habit
  extras: HabitExtras | null
  isNew: boolean
  /** The server lacks plans and cues, which the form offered. */
  plain: boolean
}

/** The form's habit as it is typed, and its saving. */
export function useHabitForm(uid: string, page: HabitsPage, habit: Habit | null, onSaved: (saved: SavedHabit) => void) {
  const [begun] = useState<HabitDraft>(() => (habit ? draftOf(habit, page.extras?.get(habit.id)) : EMPTY_DRAFT))
  const [draft, setDraft] = useState(begun)
  // One id for as long as the form is open: pressing again after a lost answer makes no second habit.
  const [newId] = useState(uuidv4)
  const [saving, setSaving] = useState(false)
  const [failed, setFailed] = useState(false)
  const offered = { plans: page.planLinkReady, cues: page.cueReady, kinds: page.extras !== null }

  const save = async () => {
    if (saving || !isComplete(draft)) return
    setSaving(true)
    setFailed(false)
    const place = placeAtEnd(page.habits)
    const answer = await saveHabit(
      habit
        ? { id: habit.id, fields: changedFields(begun, draft, offered) }
        : { newId, uid, place, fields: fieldsOf(draft, offered) },
    )
    setSaving(false)
    if (answer === 'failed') {
      warn()
      setFailed(true)
      return
    }
    success()
    const base = habit ?? { id: newId, createdAt: new Date().toISOString(), sortOrder: place, logs: [] }
    onSaved({
      ...savedAs(draft, base, page.extras?.get(base.id)),
      isNew: !habit,
      plain: answer === 'plain',
    })
  }

  const change = (part: Partial<HabitDraft>) => setDraft((now) => ({ ...now, ...part }))
  return { draft, change, offered, saving, failed, save }
}
