import { copyFile, deleteFile, documentsFolder, makeFolder } from '@/platform/files'
import { fileExtension, imageExtension } from './file-urls'

/** Photos, recordings and files of writes that wait in the outbox: the phone may drop its own before they are sent. */
const root = documentsFolder && `${documentsFolder}outbox/`

/** The address of a kept copy; the photo's own address when it is kept already or can't be copied. */
export const keepPhotoForLater = (ownerId: string, uri: string): Promise<string> =>
  keep(ownerId, uri, imageExtension(uri))

/** The same for a recording ("voice.m4a") or a picked file: the name tells its kind, as its address may not. */
export const keepFileForLater = (ownerId: string, uri: string, name: string): Promise<string> =>
  keep(ownerId, uri, fileExtension(name) || 'bin')

/** The same for what was just recorded here. Nothing of it stays anywhere else: its kept copy goes once it is sent. */
export async function keepRecording(ownerId: string, uri: string): Promise<string> {
  const kept = await keepFileForLater(ownerId, uri, 'voice.m4a')
  if (kept !== uri) await deleteFile(uri).catch(() => {})
  return kept
}

async function keep(ownerId: string, uri: string, extension: string): Promise<string> {
  if (!documentsFolder || uri.startsWith(documentsFolder)) return uri
  const folder = `${root}${ownerId}/`
  const kept = `${folder}${fileStamp()}.${extension}`
  try {
    await makeFolder(folder).catch(() => {})
    await copyFile(uri, kept)
    return kept
  } catch {
    return uri
  }
}

/** Deletes one kept copy, of whatever kind, and never any other file. */
export async function forgetKeptPhoto(uri: string): Promise<void> {
  if (root && uri.startsWith(root)) await deleteFile(uri).catch(() => {})
}

export async function forgetKeptPhotosOf(ownerId: string): Promise<void> {
  if (root && ownerId) await deleteFile(`${root}${ownerId}/`).catch(() => {})
}

/** A name that no other file of the same folder has. */
export const fileStamp = () => `${Date.now()}-${Math.floor(Math.random() * 1_000_000)}`
