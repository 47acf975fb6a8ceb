import type { DayItem } from '@/core/day/day-lines'
import type { DaySource } from '@/core/day/day-source'
import { listDayPhotos } from './day-photos-store'
import { photosLine } from './photo-rules'

/** One line for all photos of a day. */
export async function loadDay(userId: string, day: string): Promise<DayItem[]> {
  const photos = await listDayPhotos(userId, day)
  if (photos.state === 'failed') throw new Error('The photos were not read')
  if (photos.state === 'missing' || photos.value.length === 0) return []
  return [
    {
      id: `photo:${day}`,
      kind: 'photo',
      at: photos.value.find(({ taken_at }) => taken_at)?.taken_at ?? null,
      emoji: '📷',
      text: photosLine(photos.value.length),
      detail: photos.value.map(({ caption }) => caption?.trim()).find(Boolean) ?? null,
      href: `/day?date=${day}`,
    },
  ]
}

export default {
  key: 'photos',
  kind: 'photo',
  load: loadDay,
  tables: ['day_photos'],
  optional: true,
} satisfies DaySource
