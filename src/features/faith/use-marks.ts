import { useInsertionEffect, useSyncExternalStore } from 'react'
import type { Answer } from '@/core/data/answer'
import { makeLastPress } from '@/core/data/last-press'
import { heldWhile, useHeld } from '@/core/data/use-held'
import { without } from '@/core/without'
import { warn } from '@/ui/haptics'
import { toast } from '@/ui/motion-kit'

const NOT_SAVED = "Didn't save. Try again"

/** What is pressed of a date and isn't stored yet, and what couldn't be. */
function openPresses<Marks extends object>() {
  type Field = keyof Marks
  type Tell = (marked: Partial<Marks>) => void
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
    /** `here` is told where no place shows the date any more: it begins with that when it is opened again. */
    async press<F extends Field>(
      field: F,
      { from, to, here }: { from: Marks[F]; to: Marks[F]; here: Tell },
      write: (to: Marks[F]) => Promise<boolean>,
    ) {
      put({ pressed: { ...state.pressed, [field]: to }, failed: without(state.failed, field) })
      const stored = await last(String(field), from, to, (next) => write(next as Marks[F]))
      if (stored === undefined) return
      for (const tell of places.size > 0 ? places : [here]) tell({ [field]: stored } as Partial<Marks>)
      // Several presses may have been sent as one: the last of them counts.
      const wanted = state.pressed[field]
      const isStored = stored === wanted
      if (!isStored) warn()
      if (!isStored && places.size === 0) toast.show({ text: NOT_SAVED })
      put({
        pressed: without(state.pressed, field),
        failed: isStored ? state.failed : { ...state.failed, [field]: wanted },
      })
    },
  }
}

type Options<Marks> = {
  /** What is stored, as far as it is known here. */
  stored: Marks
  onMarked: (marked: Partial<Marks>) => void
  write: <F extends keyof Marks>(field: F, to: Marks[F]) => Promise<Answer<unknown>>
}

/** A date's marks of one kind. Every page that shows them shows the same, and counts on from there. */
export function useMarks<Marks extends object>(name: string, { stored, onMarked, write }: Options<Marks>) {
  const key = `marks ${name}`
  const presses = useHeld(key, openPresses<Marks>)
  const { pressed, failed } = useSyncExternalStore(presses.subscribe, presses.state, presses.state)
  // Other effects end also while another page lies over this one.
  useInsertionEffect(() => presses.join(onMarked), [presses, onMarked])

  const mark = <F extends keyof Marks>(field: F, to: Marks[F]) => {
    const send = async (value: Marks[F]) => (await write(field, value)).state === 'ready'
    return heldWhile(key, presses, () => presses.press(field, { from: stored[field], to, here: onMarked }, send))
  }
  const left: Partial<Marks> = Object.keys(pressed).length === 0 ? failed : {}
  return { marks: { ...stored, ...pressed }, mark, failed: left }
}
