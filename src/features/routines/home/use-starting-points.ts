import { useState } from 'react'
import { FAITH_ENABLED } from '@/core/switches'
import { without } from '@/core/without'
import { askForReminders } from '@/features/notifications/nudges'
import { go, useAction, useLeftNote } from '@/ui/screen-kit'
import { draftFrom, type EditorDraft } from '../editor/draft-rules'
import { remindOf } from '../reminders'
import { PART_REMIND_AT, placeAfter, type Routine } from '../routine-rules'
import { loadRoutines } from '../routines-store'
import { addLostSteps, inTurn, saveRoutine } from '../save-routine'
import { type RoutineTemplate, startingPoints } from '../templates'

const NOT_SAVED = "That didn't save. Try again."

/** Ready-made routines, and the one that somebody looks at. */
export function useStartingPoints(uid: string, routines: readonly Routine[], reload: () => Promise<void>) {
  const action = useAction({ form: `routine starts ${uid}` })
  // Whoever has left while one was being saved finds it open.
  const [picked, setPicked] = useState(action.busy)
  const [notice, setNotice] = useState<string | null>(null)
  const noteIfLeft = useLeftNote()
  // A try whose answer got lost is sent again under the same ids.
  const [drafts, setDrafts] = useState<Record<string, EditorDraft>>({})
  const [unsaved, setUnsaved] = useState<readonly string[]>([])

  // One that came without its steps can still be had whole.
  const names = new Set(routines.filter(({ steps }) => steps.length > 0).map(({ name }) => name))
  const list = startingPoints(FAITH_ENABLED).filter(({ key, name }) => unsaved.includes(key) || !names.has(name))
  const shown = list.find(({ key }) => key === picked) ?? null

  const forgive = (key: string) => setUnsaved((now) => now.filter((other) => other !== key))
  const forget = (key: string) => {
    setDrafts((now) => without(now, key))
    forgive(key)
  }

  const pick = (key: string) => {
    if (action.busy) return
    action.say(null)
    setNotice(null)
    setPicked(key === picked ? null : key)
  }

  const tell = (text: string) => {
    setNotice(text)
    noteIfLeft(text)
  }

  const tellUnlessReminded = async (id: string, name: string) => {
    if (await remindOf(uid, id).catch(() => false)) return
    tell(`${name} is saved. Its reminder couldn't be set. Check that notifications are on for Wendlow.`)
  }

  const take = (template: RoutineTemplate) => {
    setNotice(null)
    const { key, name, part } = template
    let draft = drafts[key] ?? draftFrom(template, null)
    const write = async (allowed: boolean) => {
      // One whose answer got lost may have arrived, and not be on the list yet when somebody comes back to it.
      const listed = drafts[key] ? null : await loadRoutines(uid)
      const there = listed?.state === 'ready' ? listed.value.find((routine) => routine.name === name) : undefined
      if (there && there.steps.length > 0) return true
      // It came without its steps.
      if (there) draft = { ...draft, id: there.id }
      const known = there ?? routines.find(({ id }) => id === draft.id)
      const place = known?.sortOrder ?? placeAfter(routines)
      const words = { ...draft, isNew: !known, remindAt: allowed ? PART_REMIND_AT[part] : null }
      const saved = await saveRoutine(uid, words, place)
      if (!saved.ok) {
        setDrafts((now) => ({ ...now, [key]: draft }))
        setUnsaved((now) => [...now, key])
        // It may have arrived in part.
        void reload()
        return false
      }
      if (!allowed) tell(`${name} is saved with its reminder off, because notifications are off for Wendlow.`)
      else void tellUnlessReminded(saved.id, name)
      return true
    }
    return action.run(
      key,
      async () => {
        const allowed = await askForReminders()
        return inTurn(() => write(allowed))
      },
      {
        failed: NOT_SAVED,
        after: async () => {
          await reload()
          forget(key)
          setPicked(null)
        },
      },
    )
  }

  const changeFirst = (template: RoutineTemplate) => {
    const { key, name } = template
    const tried = unsaved.includes(key) ? drafts[key] : undefined
    const stored =
      routines.find(({ id }) => id === tried?.id) ??
      routines.find((routine) => routine.name === name && routine.steps.length === 0)
    action.say(null)
    if (!stored) {
      // What the form saves has ids of its own: "Try again" would make a second one.
      forgive(key)
      return go(`/routine-edit?template=${key}`)
    }
    const draft = tried?.id === stored.id ? tried : { ...draftFrom(template, null), id: stored.id }
    // The form begins with what is stored, and its steps may not have arrived.
    const complete = async () => {
      if (stored.steps.length >= draft.steps.length) return true
      const words = { ...draft, isNew: false, remindAt: stored.remindAt }
      return (await addLostSteps(uid, words)).ok
    }
    void action.run(key, complete, {
      failed: NOT_SAVED,
      feel: 'none',
      after: () => {
        forget(key)
        setPicked(null)
      },
      open: () => go(`/routine-edit?id=${stored.id}`),
    })
  }

  return {
    list,
    shown,
    pick,
    take,
    changeFirst,
    /** It is being saved, and its steps are still on their way. */
    isComing: ({ name, steps }: Routine) => action.busy !== null && steps.length === 0 && name === shown?.name,
    /** An earlier try of the one that is shown didn't arrive. */
    again: shown !== null && unsaved.includes(shown.key),
    busy: action.busy !== null,
    error: action.error,
    notice,
    closeNotice: () => setNotice(null),
  }
}

export type StartingPoints = ReturnType<typeof useStartingPoints>
