import { makePhotoStore, type PickedPhoto } from '@/core/files/photo-store'

export type { PickedPhoto }

// Photos of what was eaten: one an entry.

const photos = makePhotoStore('food-photos', { quality: 0.6 })
const placeOf = (uid: string) => `food:${uid}`

export const foodPhotoFiles = photos.files
export const removeFoodPhotos = photos.remove

export const pickFoodPhoto = (uid: string, source: 'camera' | 'library') => photos.pick(placeOf(uid), source)
export const lostFoodPhoto = (uid: string) => photos.lost(placeOf(uid))
export const uploadFoodPhoto = (uid: string, day: string, photo: PickedPhoto) => photos.upload(`${uid}/${day}-`, photo)
