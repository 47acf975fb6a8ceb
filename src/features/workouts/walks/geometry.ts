/** A point of a route, in degrees. */
export type RoutePoint = { lat: number; lon: number }

/** One report of where the phone is; the radius around it in metres, where it is known, and when it was taken. */
export type WalkFix = RoutePoint & { accuracy: number | null; t: number }

/** A fix with a larger radius than this says too little. */
export const MAX_ACCURACY_M = 30
/** A shorter move may only be the signal's own trembling. */
export const MIN_STEP_M = 4
/** Nobody gets so far between two fixes. */
export const MAX_JUMP_M = 200

/** Twice the mean radius. */
const EARTH_M = 12_742_017.6
const rad = (degrees: number) => (degrees * Math.PI) / 180

export function isUsable({ lat, lon, accuracy }: RoutePoint & { accuracy?: number | null }): boolean {
  const isPlace = Number.isFinite(lat) && Number.isFinite(lon) && Math.abs(lat) <= 90 && Math.abs(lon) <= 180
  return isPlace && !(accuracy != null && accuracy > MAX_ACCURACY_M)
}

/** The metres between two points, along the ground. */
export function haversine(a: RoutePoint, b: RoutePoint): number {
  const across = Math.sin(rad(b.lat - a.lat) / 2) ** 2
  const along = Math.sin(rad(b.lon - a.lon) / 2) ** 2
  const h = across + Math.cos(rad(a.lat)) * Math.cos(rad(b.lat)) * along
  return EARTH_M * Math.asin(Math.min(1, Math.sqrt(h)))
}

/** The metres that a fix adds to a walk, 0 when it doesn't count as a move. */
export function segmentMetres(last: WalkFix | null, fix: WalkFix): number {
  if (!last || !isUsable(fix) || !isUsable(last)) return 0
  const metres = haversine(last, fix)
  return metres >= MIN_STEP_M && metres <= MAX_JUMP_M ? metres : 0
}

/** Kilometres without their unit: "3.42", "12.5". */
export const formatKm = (metres: number): string => (metres / 1000).toFixed(metres < 10_000 ? 2 : 1)

const two = (n: number) => String(n).padStart(2, '0')

/** "7:03", "1:05:09". */
export function formatDuration(ms: number): string {
  const seconds = Math.max(0, Math.floor(ms / 1000))
  const [hours, minutes] = [Math.floor(seconds / 3600), Math.floor((seconds % 3600) / 60)]
  return hours > 0 ? `${hours}:${two(minutes)}:${two(seconds % 60)}` : `${minutes}:${two(seconds % 60)}`
}

/** Null while too little was walked to tell, and for what is no walking. */
export function paceMinPerKm(metres: number, ms: number): number | null {
  if (metres < 200 || ms <= 0) return null
  const pace = ms / 60_000 / (metres / 1000)
  return pace > 0 && pace < 60 ? pace : null
}

/** "5:30 /km". */
export function formatPace(pace: number | null): string {
  if (pace === null) return '—'
  const seconds = Math.round((pace % 1) * 60)
  return `${Math.floor(pace) + (seconds === 60 ? 1 : 0)}:${two(seconds % 60)} /km`
}

/** Roughly what a walk takes; null without a weight. */
export function estimateKcal(metres: number, weightKg: number | null): number | null {
  if (!weightKg || weightKg < 0 || metres <= 0) return null
  return Math.round((metres / 1000) * weightKg * 0.5)
}
