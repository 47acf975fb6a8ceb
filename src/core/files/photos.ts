import { fileExists, readBytes } from '@/platform/files'
import { backend } from '../data/backend'
import { saysOffline } from '../data/copies'
import type { Bytes } from './exif'
import { imageExtension, imageType, pathWithName } from './file-urls'
import { stripJpegMetadata } from './jpeg'
import { fileStamp } from './kept-photos'
import { isPng, stripPngMetadata } from './png'
import { isWebp, stripWebpMetadata } from './webp'

/** 'gone': the phone no longer has the file, so it needn't be tried again. */
export type UploadOutcome = { path: string; bytes: number } | { gone: true } | { offline: true } | { failed: true }

/** So many at once fit into a call's arguments. */
const PIECE = 8192

function encode(bytes: Bytes): string {
  let text = ''
  for (let at = 0; at < bytes.length; at += PIECE) text += String.fromCharCode(...bytes.subarray(at, at + PIECE))
  return btoa(text)
}

/** A photo's bytes without the camera's notes, ready to leave the phone. */
export function cleanPhotoBytes(bytes: Bytes): Bytes {
  if (isPng(bytes)) return stripPngMetadata(bytes)
  return isWebp(bytes) ? stripWebpMetadata(bytes) : stripJpegMetadata(bytes)
}

/** The same as Base64 text. */
export const cleanPhotoText = (bytes: Bytes): string => encode(cleanPhotoBytes(bytes))

/** Stores a photo of a diary page. */
export function uploadEntryImageFor(uri: string, ownerId: string): Promise<UploadOutcome> {
  const extension = imageExtension(uri)
  return uploadPhoto(uri, 'journal-media', `${ownerId}/${fileStamp()}.${extension}`, imageType(extension))
}

/** Stores a photo of this phone in a private bucket. */
export async function uploadPhoto(
  uri: string,
  bucket: string,
  path: string,
  contentType: string,
): Promise<UploadOutcome> {
  let photo: Bytes
  try {
    photo = await readBytes(uri)
  } catch {
    const exists = await fileExists(uri).catch(() => true)
    return exists ? { failed: true } : { gone: true }
  }
  try {
    const bytes = cleanPhotoBytes(photo)
    await store(bucket, path, bytes, contentType)
    return { path, bytes: bytes.length }
  } catch (error) {
    return saysOffline(error instanceof Error ? error.message : String(error)) ? { offline: true } : { failed: true }
  }
}

export async function uploadEntryImage(uri: string, ownerId: string): Promise<string | null> {
  const outcome = await uploadEntryImageFor(uri, ownerId)
  return 'path' in outcome ? outcome.path : null
}

/** These answer the stored file's public address, or null when it wasn't stored. */
export const uploadChatImage = (uri: string, folder: string) =>
  publish(uri, (bytes) => {
    const extension = imageExtension(uri)
    const path = `${folder}/${fileStamp()}.${extension}`
    return store('chat-media', path, cleanPhotoBytes(bytes), imageType(extension))
  })

export const uploadChatAudio = (uri: string, folder: string) =>
  publish(uri, (bytes) => store('chat-media', `${folder}/${fileStamp()}.m4a`, bytes, 'audio/m4a'))

export const uploadChatFile = (uri: string, folder: string, name: string, type?: string | null) =>
  publish(uri, (bytes) => {
    const path = `${folder}/${pathWithName(fileStamp(), name)}`
    return store('chat-media', path, bytes, type || 'application/octet-stream')
  })

export const uploadAvatar = (uri: string, uid: string) =>
  publish(uri, (bytes) => {
    const extension = imageExtension(uri)
    const path = `${uid}/${Date.now()}.${extension}`
    return store('avatars', path, cleanPhotoBytes(bytes), imageType(extension), true)
  })

async function publish(uri: string, upload: (bytes: Bytes) => Promise<string>): Promise<string | null> {
  try {
    return await upload(await readBytes(uri))
  } catch {
    return null
  }
}

async function store(bucket: string, path: string, bytes: Bytes, contentType: string, upsert = false): Promise<string> {
  const files = backend.storage.from(bucket)
  const { error } = await files.upload(path, bytes, { contentType, upsert })
  if (error) throw error
  return files.getPublicUrl(path).data.publicUrl
}
