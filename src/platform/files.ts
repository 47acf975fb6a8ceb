import { File, FileMode } from 'expo-file-system'
import {
  copyAsync,
  deleteAsync,
  documentDirectory,
  getInfoAsync,
  makeDirectoryAsync,
  StorageAccessFramework,
} from 'expo-file-system/legacy'

/** The app's own folder, with a slash at its end; null where there is none. */
export const documentsFolder: string | null = documentDirectory

export const readBytes = async (uri: string): Promise<Uint8Array<ArrayBuffer>> =>
  new Uint8Array(await new File(uri).arrayBuffer())

export const fileExists = async (uri: string): Promise<boolean> => (await getInfoAsync(uri)).exists

export const makeFolder = (uri: string): Promise<void> => makeDirectoryAsync(uri, { intermediates: true })

export const copyFile = (from: string, to: string): Promise<void> => copyAsync({ from, to })

/** Deletes a file or a folder with all in it; one that is gone already is fine. */
export const deleteFile = (uri: string): Promise<void> => deleteAsync(uri, { idempotent: true })

/** Under which address a picture view finds a file of the app's folder. */
export const pictureAddress = async (uri: string): Promise<string> => uri

/** Where `saveFile` has put a file, as somebody reads it. */
export const savedPlace: string = 'the folder you picked'

/** Lets the person choose a folder and writes a file into it, piece by piece. 'cancelled': they chose none. */
export async function saveFile(
  name: string,
  type: string,
  pieces: Uint8Array<ArrayBuffer>[],
): Promise<'saved' | 'cancelled'> {
  const folder = await StorageAccessFramework.requestDirectoryPermissionsAsync()
  if (!folder.granted) return 'cancelled'
  const uri = await StorageAccessFramework.createFileAsync(folder.directoryUri, name.replace(/\.[^.]+$/, ''), type)
  try {
    const file = new File(uri).open(FileMode.WriteOnly)
    try {
      for (const piece of pieces) await file.writeBytes(piece)
    } finally {
      file.close()
    }
    return 'saved'
  } catch (error) {
    // Half a file would look like a whole one.
    await StorageAccessFramework.deleteAsync(uri).catch(() => {})
    throw error
  }
}
