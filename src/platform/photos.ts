import {
  type ImagePickerAsset,
  type ImagePickerOptions,
  launchCameraAsync,
  launchImageLibraryAsync,
  requestCameraPermissionsAsync,
} from 'expo-image-picker'
import { cameraNotes } from './camera-notes'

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
  type: asset.mimeType ?? null,
  bytes: asset.fileSize ?? null,
  exif: asset.exif ?? (await cameraNotes(asset.uri)),
})

/** Photos of the phone's library; an empty list when the person chose none. */
export async function pickPhotos(wanted: PhotoOptions = {}): Promise<PickedPhoto[]> {
  const { assets } = await launchImageLibraryAsync(options(wanted))
  return Promise.all((assets ?? []).slice(0, wanted.limit ?? 1).map(picked))
}

/** A photo from the camera; null when the person took none, 'denied' when the app may not use the camera. */
export async function takePhoto(wanted: PhotoOptions = {}): Promise<PickedPhoto | null | 'denied'> {
  const { granted } = await requestCameraPermissionsAsync()
  if (!granted) return 'denied'
  const { assets } = await launchCameraAsync(options(wanted))
  return assets?.[0] ? picked(assets[0]) : null
}
