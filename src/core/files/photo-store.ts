import { lostPhotos, type PickedPhoto as PhonePhoto, pickPhotos, takePhoto } from '@/platform/photos'
import { backend } from '../data/backend'
import { uuidv4 } from '../ids'
import { type UploadOutcome, uploadPhoto } from './photos'
import { makeFileSigner } from './signed-files'

/**
 * A photo that was picked and isn't stored yet: the file on the phone, its type, and when the camera says that it was
 * taken. It may lie in a form's draft, so it holds none of the camera's other notes.
 */
export type PickedPhoto = { uri: string; type: string | null; exif?: Record<string, unknown> }

/** What is said of a file that shows no picture. */
export const NOT_READ = "That photo couldn't be read. Try another one."

/** Whether a picked file can be seen here. One that can't must never take the place of one that can, nor go anywhere. */
export const showsPicture = ({ width, height }: { width: number | null; height: number | null }): boolean =>
  !!width && width > 0 && !!height && height > 0

/** Takes those out that show no picture; `told` says so, or is null. */
export function readableOf<Photo extends { width: number | null; height: number | null }>(picked: Photo[]) {
  const photos = picked.filter(showsPicture)
  const unread = picked.length - photos.length
  const told = picked.length === 1 ? NOT_READ : `${unread} of these photos couldn't be read.`
  return { photos, told: unread > 0 ? told : null }
}

const TIMES = /^(Date|Offset)Time/

function plain({ uri, type, exif }: PhonePhoto): PickedPhoto {
  // Some phones put the times into a folder of their own.
  const notes = { ...exif, ...(exif?.['{Exif}'] as PhonePhoto['exif']) }
  return { uri, type, exif: Object.fromEntries(Object.entries(notes).filter(([note]) => TIMES.test(note))) }
}

/**
 * Photos for nobody else's eyes, each named by a row, in a bucket of their own. A `place` names what a photo is for, with
 * the person's id: the phone may close the app behind the camera, and `lost` finds the photo under the same place.
 */
export function makePhotoStore(bucket: string, { quality }: { quality: number }) {
  /** Gives a `PrivatePicture` the addresses of these photos. */
  const files = makeFileSigner(bucket)

  return {
    files,

    /** Null when the person chose none. */
    async pick(place: string, source: 'camera' | 'library'): Promise<PickedPhoto | null | 'denied' | 'unreadable'> {
      const wanted = { quality, place }
      const photo = source === 'camera' ? await takePhoto(wanted) : (await pickPhotos(wanted))[0]
      if (!photo || photo === 'denied') return photo ?? null
      return showsPicture(photo) ? plain(photo) : 'unreadable'
    },

    /** What was taken or chosen while the phone had closed the app. */
    async lost(place: string): Promise<PickedPhoto | null> {
      const [photo] = await lostPhotos(place)
      return photo && showsPicture(photo) ? plain(photo) : null
    },

    /** Stores a photo without the camera's notes. Its path begins with these words, and with the owner's folder. */
    async upload(start: string, photo: PickedPhoto): Promise<UploadOutcome> {
      const stored = await uploadPhoto(photo.uri, bucket, `${start}${uuidv4()}`)
      if (!('path' in stored)) console.info(`[${bucket}] upload failed`, Object.keys(stored).join())
      return stored
    },

    /** After their rows have gone. What stays behind the server drops by itself. */
    async remove(paths: string[]): Promise<void> {
      if (paths.length === 0) return
      for (const path of paths) files.forget(path)
      await backend.storage
        .from(bucket)
        .remove(paths)
        .catch(() => {})
    },
  }
}
