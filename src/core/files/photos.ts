/*
 * Reads files of the phone and stores them in a bucket, pictures only after `cleanPhoto` has been
 * over them. Uploads that may be tried again go through `uploadPhoto`, which tells why one failed;
 * chat files and profile photos go through `publish`, which answers an address or null. Both ways
 * end in `store`, which throws on a refusal and leaves it to them what that means.
 */
import { fileExists, readBytes } from '@/platform/files'
import { backend } from '../data/backend'
import { saysOffline } from '../data/copies'
import { type CleanPhoto, cleanPhoto } from './clean-photo'
import type { Bytes } from './exif'
import { pathWithName } from './file-urls'
import { fileStamp } from './kept-photos'

/** 'gone': the phone no longer has the file, so it needn't be tried again. */
export type UploadOutcome = { path: string; bytes: number } | { gone: true } | { offline: true } | { failed: true }

/** Stores a photo of a diary page. */
export const uploadEntryImageFor = (uri: string, ownerId: string): Promise<UploadOutcome> =>
  uploadPhoto(uri, 'journal-media', `${ownerId}/${fileStamp()}`)

/** Stores a photo of this phone in a private bucket. Its path gets the ending of what the photo really is. */
export async function uploadPhoto(uri: string, bucket: string, name: string): Promise<UploadOutcome> {
  let photo: Bytes
  // Reading has a `try` of its own, so that a file that can't be read is never taken for a lost
  // network.
  try {
    photo = await readBytes(uri)
  } catch {
    // If even this check fails, the file counts as still there: 'gone' ends all further tries, so
    // it needs a clear no.
    const exists = await fileExists(uri).catch(() => true)
    return exists ? { failed: true } : { gone: true }
  }
  try {
    const clean = await cleanPhoto(uri, photo)
    if (!clean) return { failed: true }
    const path = `${name}.${clean.extension}`
    await store(bucket, path, clean.bytes, clean.type)
    // The size after cleaning, which is what the bucket holds, not the size on the phone.
    return { path, bytes: clean.bytes.length }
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
  publish(uri, async (bytes) => {
    const photo = await readable(uri, bytes, 50_000_000)
    return store('chat-media', `${folder}/${fileStamp()}.${photo.extension}`, photo.bytes, photo.type)
  })

export const uploadChatAudio = (uri: string, folder: string) =>
  publish(uri, (bytes) => store('chat-media', `${folder}/${fileStamp()}.m4a`, bytes, 'audio/m4a'))

export const uploadChatFile = (uri: string, folder: string, name: string, type?: string | null) =>
  publish(uri, (bytes) => {
    const path = `${folder}/${pathWithName(fileStamp(), name)}`
    // With `||` an empty type falls back too, not just a missing one.
    return store('chat-media', path, bytes, type || 'application/octet-stream')
  })

export const uploadAvatar = (uri: string, uid: string) =>
  publish(uri, async (bytes) => {
    const photo = await readable(uri, bytes, 10_000_000)
    // The only upload that may replace a file at the same path.
    return store('avatars', `${uid}/${Date.now()}.${photo.extension}`, photo.bytes, photo.type, true)
  })

/**
 * Turns "no picture" into a throw, so that `publish` answers null and nothing is stored.
 */
async function readable(uri: string, bytes: Bytes, most?: number): Promise<CleanPhoto> {
  const photo = await cleanPhoto(uri, bytes, most)
  if (!photo) throw new Error('The photo shows no picture')
  return photo
}

async function publish(uri: string, upload: (bytes: Bytes) => Promise<string>): Promise<string | null> {
  try {
    // The inner `await` matters: without it a failed upload would slip past this `catch` and
    // reject in the caller's hands.
    return await upload(await readBytes(uri))
  } catch {
    return null
  }
}

async function store(bucket: string, path: string, bytes: Bytes, contentType: string, upsert = false): Promise<string> {
  const files = backend.storage.from(bucket)
  const { error } = await files.upload(path, bytes, { contentType, upsert })
  // The client hands back a refusal instead of throwing it.
  if (error) throw error
  // This only builds an address and asks nobody, so it comes for a private bucket too, where
  // `uploadPhoto` ignores it.
  return files.getPublicUrl(path).data.publicUrl
}
