import type { Database } from '@/core/data/schema.gen'
import { addOnce } from '@/core/data/writes'
import { type PickedPhoto, removeFoodPhotos, uploadFoodPhoto } from '../photo-store'

const NOT_SAVED = 'Could not save this. Check your connection and try again.'
const PHOTO_NOT_SAVED = 'Could not save the photo. Check your connection and try again.'
const PHOTO_GONE = 'That photo is no longer on this phone. Take it out, or add it again.'

type Row = Database['public']['Tables']['food_logs']['Insert'] & { id: string; user_id: string }

/**
 * Makes what saves one thing eaten, and its photo: null when it is done, else the sentence to show. Tried again after a
 * failure it ends as the same row with the newest words, and the photo isn't sent a second time.
 */
export function makeEntrySave() {
  let id = ''
  let stored: { uri: string; path: string } | null = null
  /** The columns of earlier tries: what is no longer said must not stay. */
  let unsaid: Record<string, null> = {}
  /** A try got no answer: the entry may be there, and name the file. */
  let isUnsure = false

  /** Without a photo there is null; undefined leaves it out, for a server that keeps none. */
  return async (row: Row, photo: PickedPhoto | null | undefined): Promise<string | null> => {
    if (row.id !== id) {
      id = row.id
      stored = null
      unsaid = {}
      isUnsure = false
    }
    if (photo && stored?.uri !== photo.uri) {
      const file = await uploadFoodPhoto(row.user_id, row.local_date, photo)
      if (!('path' in file)) return 'gone' in file ? PHOTO_GONE : PHOTO_NOT_SAVED
      stored = { uri: photo.uri, path: file.path }
    }
    const path = photo && stored ? stored.path : null
    const words = { ...unsaid, ...row, ...(photo !== undefined && { photo_path: path }) }
    unsaid = Object.fromEntries(Object.keys(words).map((column) => [column, null]))
    const saved = await addOnce('food_logs', words)
    if (saved.state === 'ready') return null
    console.info('[food] save failed', saved.state === 'failed' ? saved.message : saved.state)
    isUnsure ||= saved.state === 'failed' && saved.why === 'offline'
    if (!isUnsure && path) {
      stored = null
      await removeFoodPhotos([path])
    }
    return NOT_SAVED
  }
}
