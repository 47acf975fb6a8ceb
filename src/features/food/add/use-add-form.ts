import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { useDraft } from '@/core/data/use-draft'
import { useNow } from '@/core/day/use-today'
import { toast } from '@/ui/motion-kit'
import { useAction } from '@/ui/screen-kit'
import type { NamedMeal } from '../dishes/named-meal'
import type { FoodHit } from '../food-hit'
import { addDraftKey } from '../food-store'
import { type Meal, mealForHour, type RecentFood } from '../meal-rules'
import { type AddForm, dropPick, EMPTY_FORM, entryOf, hasEntry, pickFood, pickRecent } from './entry-rules'
import { ENTRY_FAILED, makeEntrySave } from './entry-store'

export type AddProps = {
  uid: string
  visible: boolean
  /** The day that the food counts for. */
  day: string
  /** The meal of the button that opened the sheet; without one that of the hour. */
  meal: Meal | null
  /** Whether the server keeps photos of food. */
  photosReady: boolean
  onClose: () => void
  /** Something was saved. The note is for the page to show. */
  onSaved: (note: string | null) => void
}

const namedEntry = async (meal: NamedMeal) => ({ entry: (await import('../dishes/named-meal')).mealColumns(meal) })

export type AddFormState = ReturnType<typeof useAddForm>

/**
 * What is entered for one thing eaten, and its save. The phone keeps it while the sheet is open, since Android may close
 * the app behind the camera; whoever closes the sheet begins anew, unless a save has failed.
 */
export function useAddForm({ uid, visible, day, meal, photosReady, onClose, onSaved }: AddProps) {
  const key = addDraftKey(uid, day)
  const action = useAction({ form: key, shown: visible })
  const draft = useDraft(key, EMPTY_FORM, 'food_logs', visible)
  const [save] = useState(makeEntrySave)
  const form = draft.value
  const now = useNow()
  const [opening, setOpening] = useState({ visible, now })
  // The hour of the opening holds: the meal doesn't change under somebody who is writing.
  if (opening.visible !== visible) setOpening({ visible, now })
  const chosen = form.meal ?? meal ?? mealForHour(new Date(opening.now).getHours())

  const isOpen = useRef(visible)
  /** The sheet was closed while it saved. Should that fail, the words are there at the next opening. */
  const isLeft = useRef(false)
  const forget = useEffectEvent(async () => {
    action.say(null)
    if ((await draft.forget()) || isOpen.current) return
    // The meal goes with the words that it was kept for.
    if (!hasEntry(form)) return void draft.change({ meal: null })
    toast.show({ text: "Not saved yet. It's here when you add food again." })
  })
  const isSaving = action.busy !== null
  useEffect(() => {
    isOpen.current = visible
    if (isSaving) isLeft.current = isLeft.current || !visible
    else if (visible) isLeft.current = false
    else if (!isLeft.current) void forget()
  }, [visible, isSaving])

  const change = (part: Partial<AddForm>) => {
    // An own food or a photo may come when the sheet is closed already.
    if (!isOpen.current) return
    action.say(null)
    draft.change(part)
  }

  /** Answers whether it was saved. */
  const add = async (named: NamedMeal | null = null): Promise<boolean> => {
    if (isSaving) return false
    const read = named ? await namedEntry(named) : entryOf(form)
    if ('problem' in read) {
      action.say(read.problem)
      return false
    }
    // What can't be saved comes back with its meal, whichever button opens the sheet then.
    change({ meal: chosen })
    const send = (_: AddForm, id: string) => {
      const row = { id, user_id: uid, local_date: day, meal: chosen, ...read.entry }
      // A photo that could be added is never left out.
      return save(row, form.photo ?? (photosReady ? null : undefined))
    }
    const write = async () => {
      const saved = await draft.save(send)
      if (saved.state === 'ready') onSaved(named?.note ?? null)
      return saved
    }
    // Closed meanwhile and opened once more, it is there for the next thing.
    return action.run('add', write, { failed: ENTRY_FAILED, close: () => isLeft.current || onClose() })
  }

  return {
    form,
    meal: chosen,
    change,
    /** Words to look for, or a name: they take the place of a pick. */
    type: (text: string) => change({ ...(form.food || form.recent ? dropPick(form) : null), text }),
    pickFood: (food: FoodHit) => change(pickFood(form, food)),
    pickRecent: (recent: RecentFood) => change({ ...pickRecent(recent), text: recent.name }),
    dropPick: () => change(dropPick(form)),
    add,
    /** Something that was entered before the app was closed has come back. */
    restored: draft.restored,
    isSaving,
    error: action.error,
    say: action.say,
  }
}
