import { getDocumentAsync } from 'expo-document-picker'

export type PickedDocument = { uri: string; name: string; type: string | null; bytes: number | null }

/** A file of any kind, copied to where the app can read it; null when the person chose none. */
export async function pickDocument(): Promise<PickedDocument | null> {
  const { assets } = await getDocumentAsync({ copyToCacheDirectory: true })
  const [file] = assets ?? []
  return file ? { uri: file.uri, name: file.name, type: file.mimeType || null, bytes: file.size ?? null } : null
}
