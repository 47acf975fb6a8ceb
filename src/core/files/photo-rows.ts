import type { Answer } from '../data/answer'
import type { UploadOutcome } from './photos'

/** Failed: the server refused the photo, perhaps with a word of its own. */
export type PhotoOutcome = { path: string } | { gone: true } | { offline: true } | { failed: true; message?: string }

/**
 * Adds the row that names an uploaded photo. `addRow` answers with the path that the stored row names: an earlier try
 * may have arrived without an answer. Then its file counts, and the new one goes. A file that a row may name stays.
 */
export async function addPhotoRow(
  file: UploadOutcome,
  addRow: (path: string, bytes: number) => Promise<Answer<string>>,
  removeFile: (path: string) => Promise<unknown>,
): Promise<PhotoOutcome> {
  if (!('path' in file)) return file
  const add = () => addRow(file.path, file.bytes)
  const isLost = (row: Answer<string>) => row.state === 'failed' && row.why === 'offline'
  let row = await add()
  if (isLost(row)) row = await add()
  if (isLost(row)) return { offline: true }
  const path = row.state === 'ready' ? row.value : null
  if (path !== file.path) await removeFile(file.path).catch(() => {})
  return path === null ? { failed: true, message: row.state === 'failed' ? row.message : undefined } : { path }
}
