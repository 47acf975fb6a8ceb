import { formatDuration, formatKm, formatPace, paceMinPerKm } from './geometry'

type Measured = { distance_m: number | null; duration_s: number | null }

const metresOf = ({ distance_m }: Measured) => Number(distance_m) || 0
const msOf = ({ duration_s }: Measured) => (duration_s ?? 0) * 1000

/** A walk's figures, and their texts where there is something to tell. */
export function figuresOf(walk: Measured) {
  const [metres, ms] = [metresOf(walk), msOf(walk)]
  const pace = paceMinPerKm(metres, ms)
  return { metres, time: ms > 0 ? formatDuration(ms) : null, pace: pace === null ? null : formatPace(pace) }
}

/** "2.41 km · 31:20 · 13:00 /km", as far as it is known. */
export function detailLine(walk: Measured): string {
  const { metres, time, pace } = figuresOf(walk)
  return [metres > 0 && `${formatKm(metres)} km`, time, pace].filter(Boolean).join(' · ')
}

/** "3 walks, 12.4 km, 2:03:00". */
export function monthLine(walks: Measured[]): string {
  const sum = (of: (walk: Measured) => number) => walks.reduce((total, walk) => total + of(walk), 0)
  const count = `${walks.length} ${walks.length === 1 ? 'walk' : 'walks'}`
  return `${count}, ${formatKm(sum(metresOf))} km, ${formatDuration(sum(msOf))}`
}
