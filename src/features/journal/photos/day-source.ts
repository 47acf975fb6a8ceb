/*
 * Turns the photo rows of one day into at most one line, so a day with many photos still takes a
 * single place. Its time and its caption are each searched for on their own.
 */
import type { DaySource } from '@/core/day/day-source'
import { photosLine } from './photo-rules'

type Photo = { taken_at: string | null; caption: string | null }

/** One line for all photos of a day. */
export default {
  key: 'photos',
  kind: 'photo',
  optional: true,
  rows: {
    day_photos: {
      columns: 'taken_at, caption',
      where: (day) => [['local_date', 'eq', day]],
      order: ['taken_at', 'created_at'],
    },
  },
  // The time may come from one photo and the caption from another; a caption of spaces alone is
  // passed over.
  lines: ({ day_photos: photos }: { day_photos: Photo[] }, day) =>
    photos.length === 0
      ? []
      : [
          {
            id: `photo:${day}`,
            kind: 'photo',
            at: photos.find(({ taken_at }) => taken_at)?.taken_at ?? null,
            emoji: '📷',
            text: photosLine(photos.length),
            detail: photos.map(({ caption }) => caption?.trim()).find(Boolean) ?? null,
            href: `/day?date=${day}`,
          },
        ],
} satisfies DaySource
