import { copyFile, deleteFile, documentsFolder, makeFolder } from '@/platform/files'
import { imageExtension } from './file-urls'

/** Photos of writes that wait in the outbox: the picker's own files may be gone before they are sent. */
const root = documentsFolder && `${documentsFolder}outbox/`

/** The address of a kept copy; the photo's own address when it is kept already or can't be copied. */
export async function keepPhotoForLater(ownerId: string, uri: string): Promise<string> {
  if (!documentsFolder || uri.startsWith(documentsFolder)) return uri
  const folder = `${root}${ownerId}/`
  const kept = `${folder}${fileStamp()}.${imageExtension(uri)}`
  try {
    await makeFolder(folder).catch(() => {})
    await copyFile(uri, kept)
    return kept
  } catch {
    return uri
  }
}

/** Deletes one kept copy, and never any other file. */
export async function forgetKeptPhoto(uri: string): Promise<void> {
  if (root && uri.startsWith(root)) await deleteFile(uri).catch(() => {})
}

export async function forgetKeptPhotosOf(ownerId: string): Promise<void> {
  if (root && ownerId) await deleteFile(`${root}${ownerId}/`).catch(() => {})
}

/** A name that no other file of the same folder has. */
export const fileStamp = () => `${Date.now()}-${Math.floor(Math.random() * 1_000_000)}`
