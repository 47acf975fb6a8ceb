import { useState } from 'react'
import { FAITH_ENABLED } from '@/core/switches'
import { without } from '@/core/without'
import { askForReminders } from '@/features/notifications/nudges'
import { go, useAction } from '@/ui/screen-kit'
import { draftFrom, type EditorDraft } from '../editor/draft-rules'
import { PART_REMIND_AT, type Routine } from '../routine-rules'
import { saveRoutine } from '../save-routine'
import { type RoutineTemplate, startingPoints } from '../templates'

const NOT_SAVED = "That didn't save. Try again."

/** Ready-made routines, and the one that somebody looks at. */
export function useStartingPoints(uid: string, routines: readonly Routine[], reload: () => Promise<void>) {
  const action = useAction()
  const [picked, setPicked] = useState<string | null>(null)
  const [notice, setNotice] = useState<string | null>(null)
  // A try whose answer got lost is sent again under the same ids.
  const [tried, setTried] = useState<Record<string, EditorDraft>>({})

  const names = new Set(routines.map(({ name }) => name))
  const list = startingPoints(FAITH_ENABLED).filter(({ key, name }) => tried[key] || !names.has(name))
  const shown = list.find(({ key }) => key === picked) ?? null

  const forget = (key: string) => setTried((now) => without(now, key))

  const pick = (key: string) => {
    if (action.busy) return
    action.say(null)
    setNotice(null)
    setPicked(key === picked ? null : key)
  }

  const take = (template: RoutineTemplate) => {
    setNotice(null)
    const { key, name, part } = template
    const draft = tried[key] ?? draftFrom(template, null)
    return action.run(
      key,
      async () => {
        const allowed = await askForReminders()
        const known = routines.find(({ id }) => id === draft.id)
        const place = known?.sortOrder ?? routines.length
        const words = { ...draft, isNew: !known, remindAt: allowed ? PART_REMIND_AT[part] : null }
        const saved = await saveRoutine(uid, words, place)
        if (!saved.ok) {
          setTried((now) => ({ ...now, [key]: draft }))
          // It may have arrived in part.
          void reload()
          return false
        }
        if (!allowed) setNotice(`${name} is saved with its reminder off, because notifications are off for Wendlow.`)
        return true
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

  const changeFirst = ({ key }: RoutineTemplate) => {
    const stored = routines.find(({ id }) => id === tried[key]?.id)
    if (stored) {
      forget(key)
      action.say(null)
      setPicked(null)
    }
    go(stored ? `/routine-edit?id=${stored.id}` : `/routine-edit?template=${key}`)
  }

  return {
    list,
    shown,
    pick,
    take,
    changeFirst,
    /** An earlier try of the one that is shown didn't arrive. */
    again: shown !== null && tried[shown.key] !== undefined,
    busy: action.busy !== null,
    error: action.error,
    notice,
    closeNotice: () => setNotice(null),
  }
}

export type StartingPoints = ReturnType<typeof useStartingPoints>
