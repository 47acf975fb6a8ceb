import { useLastPress } from '@/ui/screen-kit'

/** Check-ins that somebody deletes, by id. Each place that shows some hears which one has `gone`, also where it lies below. */
export const useDeletedCheckins = (gone: (id: string) => void) =>
  useLastPress<boolean>('deleted check-ins', {
    failed: "That didn't delete. Try again.",
    stored: (id, isGone) => isGone && gone(id),
  })
