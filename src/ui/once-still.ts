import { useSyncExternalStore } from 'react'

/**
 * So long nothing moves after a press: the next one may be on its way to where it saw something. Whoever reads each row before
 * they press it takes more than a second.
 */
const STILL_MS = 3000
/** So long nobody has seen what has just moved. */
const UNSEEN_MS = 300

let pressedAt: number | null = null

export function notePress() {
  pressedAt = performance.now()
}

export function noteNewPage() {
  pressedAt = null
}

/** Whether somebody has pressed anything since the page came. */
export const isInUse = () => pressedAt !== null

/** Calls it as soon as nobody has pressed anything for a moment; what it answers ends the waiting. */
export function onceStill(then: () => void, stillMs = STILL_MS): () => void {
  const from = performance.now()
  let timer: ReturnType<typeof setTimeout>
  const wait = () => {
    const rest = Math.max(from, pressedAt ?? 0) + stillMs - performance.now()
    if (rest > 0) {
      timer = setTimeout(wait, rest)
      return
    }
    noteMove()
    then()
  }
  wait()
  return () => clearTimeout(timer)
}

let moving: ReturnType<typeof setTimeout> | undefined
const rows = new Set<() => void>()
const tellRows = () => {
  for (const tell of rows) tell()
}

function noteMove() {
  clearTimeout(moving)
  moving = setTimeout(() => {
    moving = undefined
    tellRows()
  }, UNSEEN_MS)
  tellRows()
}

function follow(tell: () => void) {
  rows.add(tell)
  return () => void rows.delete(tell)
}

/** For rows that such a change may move: what lies under a finger came there while it was on its way, and takes no press. */
export const useHasJustMoved = () => useSyncExternalStore(follow, () => moving !== undefined)
