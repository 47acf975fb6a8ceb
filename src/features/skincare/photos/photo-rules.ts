import { monthOf } from '@/core/days'
import type { SkinPhoto } from '../records'

/** Photos are given newest first throughout. */
type Photos = readonly SkinPhoto[]

export type Side = 'left' | 'right'
/** The photos that were put on a side by hand, by their ids. */
export type Chosen = Partial<Record<Side, string>>

/**
 * What is compared: what was chosen, else the oldest and the newest of an area, or of all photos where the area has too few.
 * Null while there is nothing to compare.
 */
export function pairOf(photos: Photos, area: string, chosen: Chosen): Record<Side, SkinPhoto> | null {
  const ofArea = photos.filter((photo) => photo.area === area)
  const pool = ofArea.length >= 2 ? ofArea : photos
  const [newest, oldest] = [pool[0], pool.at(-1)]
  if (photos.length < 2 || !newest || !oldest) return null
  const picked = (side: Side) => photos.find(({ id }) => id === chosen[side])
  return { left: picked('left') ?? oldest, right: picked('right') ?? newest }
}

/** Up to three photos side by side. The first row of a month names it. */
export type PhotoRow = { id: string; month: string | null; photos: SkinPhoto[] }

const IN_A_ROW = 3

export function photoRows(photos: Photos): PhotoRow[] {
  const rows: PhotoRow[] = []
  for (const photo of photos) {
    const last = rows.at(-1)
    const isSameMonth = last?.photos[0] && monthOf(last.photos[0].localDate) === monthOf(photo.localDate)
    if (last && isSameMonth && last.photos.length < IN_A_ROW) last.photos.push(photo)
    else rows.push({ id: photo.id, month: isSameMonth ? null : monthOf(photo.localDate), photos: [photo] })
  }
  return rows
}
