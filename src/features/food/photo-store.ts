import { backend } from '@/core/data/backend'
import { imageType } from '@/core/files/file-urls'
import { type UploadOutcome, uploadPhoto } from '@/core/files/photos'
import { makeFileSigner } from '@/core/files/signed-files'
import { uuidv4 } from '@/core/ids'
import { lostPhotos, type PickedPhoto as PhonePhoto, pickPhotos, takePhoto } from '@/platform/photos'

// Photos of what was eaten: one an entry, for nobody else's eyes.

const BUCKET = 'food-photos'
const files = () => backend.storage.from(BUCKET)

/** A photo that was picked and isn't stored yet: the file on the phone and its type. */
export type PickedPhoto = { uri: string; type: string | null }

/** Gives a `PrivatePicture` the addresses of these photos. */
export const foodPhotoFiles = makeFileSigner(BUCKET)

const placeOf = (uid: string) => `food:${uid}`
const plain = (photo: PhonePhoto | null | undefined): PickedPhoto | null =>
  photo ? { uri: photo.uri, type: photo.type } : null

/** Null when the person chose none. */
export async function pickFoodPhoto(uid: string, source: 'camera' | 'library'): Promise<PickedPhoto | null | 'denied'> {
  const wanted = { quality: 0.6, place: placeOf(uid) }
  if (source === 'library') return plain((await pickPhotos(wanted))[0])
  const photo = await takePhoto(wanted)
  return photo === 'denied' ? photo : plain(photo)
}

/** What was taken or chosen while the phone had closed the app. */
export const lostFoodPhoto = async (uid: string): Promise<PickedPhoto | null> =>
  plain((await lostPhotos(placeOf(uid)))[0])

/** Stores a photo for an entry of this day, without the camera's notes. */
export async function uploadFoodPhoto(uid: string, day: string, photo: PickedPhoto): Promise<UploadOutcome> {
  const extension = /^image\/(png|webp)$/i.exec(photo.type ?? '')?.[1]?.toLowerCase() ?? 'jpg'
  const stored = await uploadPhoto(photo.uri, BUCKET, `${uid}/${day}-${uuidv4()}.${extension}`, imageType(extension))
  if (!('path' in stored)) console.info('[food-photo] upload failed', Object.keys(stored).join())
  return stored
}

/** After their entries have gone. What stays behind the server drops by itself. */
export async function removeFoodPhotos(paths: string[]): Promise<void> {
  if (paths.length === 0) return
  for (const path of paths) foodPhotoFiles.forget(path)
  await files()
    .remove(paths)
    .catch(() => {})
}
