import {
  getPendingResultAsync,
  type ImagePickerAsset,
  type ImagePickerOptions,
  type ImagePickerResult,
  launchCameraAsync,
  launchImageLibraryAsync,
  requestCameraPermissionsAsync,
} from 'expo-image-picker'
import { cameraNotes } from './camera-notes'
import { pickedType } from './picked-type'
import { store } from './store'

export type PickedPhoto = {
  uri: string
  width: number
  height: number
  name: string | null
  type: string | null
  bytes: number | null
  /** The camera's own notes: dates and more. */
  exif: Record<string, unknown> | null
}

export type PhotoOptions = {
  /** How many at most; one unless said. */
  limit?: number
  /** Offers to crop one photo, to these sides. */
  crop?: [number, number]
  /** From 0 to 1. */
  quality?: number
  /** Names whose photos these are, with the person's id: `lostPhotos` asks for them under the same name. */
  place?: string
}

const options = ({ limit = 1, crop, quality = 0.8 }: PhotoOptions): ImagePickerOptions => ({
  mediaTypes: ['images'],
  allowsMultipleSelection: limit > 1,
  selectionLimit: limit,
  allowsEditing: crop !== undefined,
  aspect: crop,
  quality,
  exif: true,
})

const picked = async (asset: ImagePickerAsset): Promise<PickedPhoto> => ({
  uri: asset.uri,
  width: asset.width,
  height: asset.height,
  name: asset.fileName ?? null,
  type: pickedType(asset.uri, asset.mimeType),
  bytes: asset.fileSize ?? null,
  exif: asset.exif ?? (await cameraNotes(asset.uri)),
})

/** The place that the open picker, or the last one that never came back, was opened for. */
const PICKING = 'wendlow:picking'

/** The end of a double tap comes before the picker covers its button: it would open another one below. */
const DOUBLE_TAP_MS = 600
let openedAt = 0

async function pickFor(place = '', open: () => Promise<ImagePickerResult>): Promise<ImagePickerAsset[]> {
  if (Date.now() - openedAt < DOUBLE_TAP_MS) return []
  openedAt = Date.now()
  // Not waited for: the browser opens its picker only in the moment of the press.
  const noted = store.set(PICKING, place).catch(() => {})
  try {
    return (await open()).assets ?? []
  } finally {
    openedAt = 0
    await noted
    await store.remove(PICKING).catch(() => {})
  }
}

/** Photos of the phone's library; an empty list when the person chose none. */
export async function pickPhotos(wanted: PhotoOptions = {}): Promise<PickedPhoto[]> {
  const assets = await pickFor(wanted.place, () => launchImageLibraryAsync(options(wanted)))
  return Promise.all(assets.slice(0, wanted.limit ?? 1).map(picked))
}

/** A photo from the camera; null when the person took none, 'denied' when the app may not use the camera. */
export async function takePhoto(wanted: PhotoOptions = {}): Promise<PickedPhoto | null | 'denied'> {
  const { granted } = await requestCameraPermissionsAsync()
  if (!granted) return 'denied'
  try {
    const [photo] = await pickFor(wanted.place, () => launchCameraAsync(options(wanted)))
    return photo ? await picked(photo) : null
  } catch (error) {
    // Up to Android 9 it also asks whether it may write files, and the answer may be no.
    if ((error as { code?: string }).code === 'ERR_USER_REJECTED_PERMISSIONS') return 'denied'
    throw error
  }
}

/**
 * Photos that were chosen or taken for this place while the phone had closed the app to make room for its picker. They
 * are handed over once.
 */
export async function lostPhotos(place: string): Promise<PickedPhoto[]> {
  try {
    if ((await store.get(PICKING)) !== place) return []
    const result = await getPendingResultAsync()
    if (!result || !('assets' in result)) return []
    await store.remove(PICKING)
    return await Promise.all((result.assets ?? []).map(picked))
  } catch {
    return []
  }
}
