import { useCallback, useSyncExternalStore } from 'react'
import { backend } from '@/core/data/backend'
import { forgetCopiesAbout, keepCopy, readCopy } from '@/core/data/copies'
import { useVisit } from '@/core/use-visit'
import type { RoutePoint } from './geometry'
import { type PackedRoute, packRoute, unpackRoute } from './route'

// The routes of listed walks. A route never changes: each is loaded once, and kept on the phone by its walk's id.

/** A list draws small. */
const MOST_POINTS = 150
const KEPT = { name: 'walk-routes', keep: 200 }
/** More ids at once make too long an address. */
const AT_ONCE = 100

const nameOf = (id: string) => `walk-route:${id}`

type Routes = ReadonlyMap<string, RoutePoint[]>

let owner = ''
let known: Routes = new Map()
const asked = new Set<string>()
const listeners = new Set<() => void>()

function learn(uid: string, found: [id: string, route: RoutePoint[]][]) {
  if (uid !== owner || found.length === 0) return
  known = new Map([...known, ...found])
  for (const listener of listeners) listener()
}

async function loadRoutes(uid: string, ids: string[]) {
  const copies = await Promise.all(ids.map((id) => readCopy<PackedRoute>(uid, nameOf(id))))
  const kept = ids.flatMap((id, at): [string, RoutePoint[]][] => {
    const copy = copies[at]
    return copy ? [[id, unpackRoute(copy.value)]] : []
  })
  learn(uid, kept)

  const missing = ids.filter((_, at) => !copies[at])
  for (let from = 0; from < missing.length; from += AT_ONCE) {
    const { data, error } = await backend
      .from('activity_sessions')
      .select('id, route')
      .in('id', missing.slice(from, from + AT_ONCE))
    if (error) throw error
    const packed = data.map(({ id, route }) => ({ id, route: packRoute(unpackRoute(route), MOST_POINTS) }))
    learn(
      uid,
      packed.map(({ id, route }) => [id, unpackRoute(route)]),
    )
    for (const { id, route } of packed) void keepCopy(uid, nameOf(id), route, KEPT)
  }
}

async function want(uid: string, ids: string[]) {
  if (uid !== owner) {
    owner = uid
    known = new Map()
    asked.clear()
  }
  const wanted = ids.filter((id) => !known.has(id) && !asked.has(id))
  for (const id of wanted) asked.add(id)
  // What couldn't be loaded is asked for again later.
  if (wanted.length > 0) await loadRoutes(uid, wanted).catch(() => {})
  for (const id of wanted) asked.delete(id)
}

/** Once a walk is deleted, nothing on the phone tells where it went. */
export async function forgetRoute(uid: string, id: string) {
  known = new Map([...known].filter(([other]) => other !== id))
  await forgetCopiesAbout(uid, id)
}

const subscribe = (listener: () => void) => {
  listeners.add(listener)
  return () => void listeners.delete(listener)
}
const routes = () => known

/**
 * The routes of these walks, as far as they are known yet. Only what the app measured itself has one. Those that couldn't be
 * loaded are asked for again as soon as the list was `read` anew.
 */
export function useRoutes(
  uid: string,
  walks: { id: string; source: string }[],
  read: number | undefined,
): (id: string) => RoutePoint[] | null {
  const ids = walks
    .filter(({ source }) => source === 'walk')
    .map(({ id }) => id)
    .join()
  useVisit(
    useCallback(() => {
      if (ids && read) void want(uid, ids.split(','))
    }, [uid, ids, read]),
  )
  const found = useSyncExternalStore(subscribe, routes, routes)
  return (id) => found.get(id) ?? (ids.includes(id) ? null : [])
}
