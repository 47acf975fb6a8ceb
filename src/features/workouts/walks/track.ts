import { haversine, isUsable, MIN_STEP_M, type RoutePoint, segmentMetres, type WalkFix } from './geometry'

/** A walk as far as it has come. */
export type Track = {
  metres: number
  points: RoutePoint[]
  /** The next move is measured from here. */
  last: WalkFix | null
  /** The newest fixes that are all too far away for a step, and near to each other. */
  away: WalkFix[]
}

export const NO_TRACK: Track = { metres: 0, points: [], last: null, away: [] }

/** One stray fix is the signal's fault. So many that agree are where the walker is now, past a tunnel or a ride. */
const ENOUGH = 3
/** Between two fixes nobody walks farther, signal and all. */
const NEAR_M = 60

const from = (track: Track, fix: WalkFix): Track => ({
  ...track,
  points: [...track.points, { lat: fix.lat, lon: fix.lon }],
  last: fix,
  away: [],
})

/**
 * Takes in one more fix. What is no move yet is measured again from the same point at the next one, so that slow steps
 * add up. Across a gap nothing is added: it goes on from the other side.
 */
export function follow(track: Track, fix: WalkFix): Track {
  if (!isUsable(fix)) return track
  if (!track.last) return from(track, fix)
  const metres = segmentMetres(track.last, fix)
  if (metres > 0) return { ...from(track, fix), metres: track.metres + metres }
  if (haversine(track.last, fix) < MIN_STEP_M) return track.away.length > 0 ? { ...track, away: [] } : track

  const before = track.away.at(-1)
  const away = before && haversine(before, fix) <= NEAR_M ? [...track.away, fix] : [fix]
  const [first, ...rest] = away
  return first && away.length >= ENOUGH ? rest.reduce(follow, from(track, first)) : { ...track, away }
}
