import { type Answer, failed } from '@/core/data/answer'
import type { Database } from '@/core/data/schema.gen'
import { addOnce } from '@/core/data/writes'
import { type PickedPhoto, removeFoodPhotos, uploadFoodPhoto } from '../photo-store'

/** For `failureWords`. */
export const ENTRY_FAILED = {
  'photo:not-sent': 'Could not save the photo. Check your connection and try again.',
  'photo:gone': 'That photo is no longer on this phone. Take it out, or add it again.',
  otherwise: 'Could not save this. Check your connection and try again.',
}

type Row = Database['public']['Tables']['food_logs']['Insert'] & { id: string; user_id: string }

/**
 * Makes what saves one thing eaten, and its photo. Tried again after a failure it ends as the same row with the newest words,
 * and the photo isn't sent a second time.
 */
export function makeEntrySave() {
  let id = ''
  let stored: { uri: string; path: string } | null = null
  /** The columns of earlier tries: what is no longer said must not stay. */
  let unsaid: Record<string, null> = {}
  /** A try got no answer: the entry may be there, and name the file. */
  let isUnsure = false

  /** Without a photo there is null; undefined leaves it out, for a server that keeps none. */
  return async (row: Row, photo: PickedPhoto | null | undefined): Promise<Answer<unknown>> => {
    if (row.id !== id) {
      id = row.id
      stored = null
      unsaid = {}
      isUnsure = false
    }
    if (photo && stored?.uri !== photo.uri) {
      const file = await uploadFoodPhoto(row.user_id, row.local_date, photo)
      if (!('path' in file)) return failed('refused', 'gone' in file ? 'photo:gone' : 'photo:not-sent')
      stored = { uri: photo.uri, path: file.path }
    }
    const path = photo && stored ? stored.path : null
    const words = { ...unsaid, ...row, ...(photo !== undefined && { photo_path: path }) }
    unsaid = Object.fromEntries(Object.keys(words).map((column) => [column, null]))
    const saved = await addOnce('food_logs', words)
    if (saved.state === 'ready') return saved
    console.info('[food] save failed', saved.state === 'failed' ? saved.message : saved.state)
    isUnsure ||= saved.state === 'failed' && saved.why === 'offline'
    if (!isUnsure && path) {
      stored = null
      await removeFoodPhotos([path])
    }
    return saved
  }
}
