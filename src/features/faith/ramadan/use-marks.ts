import { useInsertionEffect, useSyncExternalStore } from 'react'
import { makeLastPress } from '@/core/data/last-press'
import { heldWhile, useHeld } from '@/core/data/use-held'
import { without } from '@/core/without'
import { warn } from '@/ui/haptics'
import { saveRamadanDay } from '../faith-store'
import type { RamadanDay } from './ramadan-rules'

export type Marks = Omit<RamadanDay, 'onDate'>
type Field = keyof Marks
type Tell = (marked: Partial<Marks>) => void

/** What is pressed of a date and isn't stored yet, and what couldn't be. */
function openPresses() {
  let state: { pressed: Partial<Marks>; failed: Partial<Marks> } = { pressed: {}, failed: {} }
  const listeners = new Set<() => void>()
  const places = new Set<Tell>()
  const put = (next: Partial<typeof state>) => {
    state = { ...state, ...next }
    for (const listener of listeners) listener()
  }
  const last = makeLastPress<Marks[Field]>()
  return {
    state: () => state,
    subscribe(listener: () => void) {
      listeners.add(listener)
      return () => void listeners.delete(listener)
    },
    /** Every place that shows the date hears what is stored by now. */
    join(tell: Tell) {
      places.add(tell)
      return () => void places.delete(tell)
    },
    async press<F extends Field>(field: F, from: Marks[F], to: Marks[F], write: (to: Marks[F]) => Promise<boolean>) {
      put({ pressed: { ...state.pressed, [field]: to }, failed: without(state.failed, field) })
      const stored = await last(field, from, to, (next) => write(next as Marks[F]))
      if (stored === undefined) return
      for (const tell of places) tell({ [field]: stored })
      // Several presses may have been sent as one: the last of them counts.
      const wanted = state.pressed[field]
      const isStored = stored === wanted
      if (!isStored) warn()
      put({
        pressed: without(state.pressed, field),
        failed: isStored ? state.failed : { ...state.failed, [field]: wanted },
      })
    },
  }
}

/** A date's marks. Today and the evening's own page show the same, and count on from there. */
export function useMarks(uid: string, day: RamadanDay, onMarked: Tell) {
  const date = day.onDate
  const key = `ramadan marks ${uid} ${date}`
  const presses = useHeld(key, openPresses)
  const { pressed, failed } = useSyncExternalStore(presses.subscribe, presses.state, presses.state)
  // Other effects end also while another page lies over this one.
  useInsertionEffect(() => presses.join(onMarked), [presses, onMarked])

  const mark = <F extends Field>(field: F, to: Marks[F]) => {
    const write = async (value: Marks[F]) => (await saveRamadanDay(uid, date, { [field]: value })).state === 'ready'
    return heldWhile(key, presses, () => presses.press(field, day[field], to, write))
  }
  return { marks: { ...day, ...pressed }, mark, failed: Object.keys(pressed).length === 0 ? failed : {} }
}
