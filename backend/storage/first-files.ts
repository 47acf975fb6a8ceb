import { readdirSync } from 'node:fs'
import { readFile, stat } from 'node:fs/promises'
import { join } from 'node:path'

const FOLDER = join(import.meta.dirname, '../files')

/** Listed once: what a client asks for is only ever looked up here. */
const paths = new Set(readdirSync(FOLDER, { recursive: true, encoding: 'utf8' }).filter((path) => /\.webp$/.test(path)))

/**
 * What a public bucket holds from the start lies in backend/files, under the bucket's name and the file's path in it. It
 * is read from there, and not copied into every new data folder.
 */
export async function readFirstFile(bucket: string, name: string) {
  const path = join(bucket, name)
  if (!paths.has(path)) return null
  const [bytes, { mtime }] = await Promise.all([readFile(join(FOLDER, path)), stat(join(FOLDER, path))])
  const row = { name, version: `${+mtime}`, updated_at: mtime }
  return {
    bytes,
    row: { ...row, metadata: { mimetype: 'image/webp', size: bytes.length, cacheControl: 'max-age=3600' } },
  }
}
