import { useEffect, useEffectEvent, useRef } from 'react'
import { listenToRemovals, listenToRows } from '@/core/data/live'
import { useLoad } from '@/core/data/use-load'
import { loadBlocked } from '@/features/safety/blocks'
import { useHidden } from '@/features/safety/use-hidden'
import { onAppState } from '@/platform/app-state'
import { PLACES, type WalkieNote, type WalkiePlace } from './walkie-rules'
import { loadNotes } from './walkie-store'

/**
 * The notes of a place, without those that the person has reported. `onNew` hears of what others say while one listens: never
 * of somebody who is blocked, whose voice must not start by itself.
 */
export function useNotes(uid: string, place: WalkiePlace, onNew: (notes: WalkieNote[], all: WalkieNote[]) => void) {
  const { table, column, report } = PLACES[place.kind]
  const load = useLoad(`walkie:${uid}:${place.id}`, () => loadNotes(place), [table], `walkie:${place.kind}-${place.id}`)
  const hidden = useHidden(uid)
  const blocked = useLoad(`walkie blocked:${uid}`, async () => (await loadBlocked(uid)).map(({ id }) => id), ['blocks'])

  const catchUp = useEffectEvent(() => load.fresh && void load.reload())
  const hear = useEffectEvent(() => void load.reload())
  useEffect(
    () =>
      listenToRows([{ table, filter: `${column}=eq.${place.id}` }], { change: () => hear(), catchUp: () => catchUp() }),
    [table, column, place.id],
  )

  useEffect(() => listenToRemovals(`${column}=eq.${place.id}`, () => hear()), [column, place.id])

  const all = load.data?.state === 'ready' ? load.data.value : null
  const notes = all && hidden.shown(report, all)

  /** What was there when one began to listen, and what has come since. Coming back from elsewhere, one begins anew. */
  const heard = useRef<{ from: string; ids: Set<string> } | null>(null)
  useEffect(
    () =>
      onAppState((state) => {
        if (state === 'background') heard.current = null
      }),
    [],
  )
  const listen = useEffectEvent((now: WalkieNote[], silent: readonly string[]) => {
    const before = heard.current
    const ids = new Set([...(before?.ids ?? []), ...now.map(({ id }) => id)])
    heard.current = { from: before?.from ?? now.at(-1)?.createdAt ?? '', ids }
    if (!before) return
    const isNew = ({ id, senderId, createdAt }: WalkieNote) =>
      createdAt >= before.from && !before.ids.has(id) && senderId !== uid && !silent.includes(senderId)
    onNew(now.filter(isNew), now)
  })
  const isFresh = load.fresh
  const silent = blocked.data
  useEffect(() => {
    if (all && isFresh && silent) listen(all, silent)
  }, [all, isFresh, silent])

  return { load, notes, isMissing: load.data?.state === 'missing', reloadHidden: hidden.reload }
}
