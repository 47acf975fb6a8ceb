import { readForm } from '../form.ts'
import type { Call } from '../http.ts'
import { refusal } from './refusals.ts'

/** A little more than the largest file of any bucket, for the form around it. */
const MAX_BYTES = 60 * 1024 * 1024

export type Upload = { bytes: Buffer; metadata: { mimetype: string; size: number; cacheControl: string } }

/** The file of a request: its whole body, or the one file of a form. */
export async function readUpload(call: Call): Promise<Upload> {
  const type = call.headers['content-type'] ?? 'application/octet-stream'
  if (!type.startsWith('multipart/form-data')) {
    return describe(await call.body(MAX_BYTES), type, call.headers['cache-control'])
  }
  const form = readForm(await call.body(MAX_BYTES), type)
  if (!form) throw refusal(400, 'InvalidRequest', 'The form can not be read')
  const file = form.find(({ fileName }) => fileName !== null)
  if (!file) throw refusal(400, 'InvalidRequest', 'The form holds no file')
  const seconds = form.find(({ name }) => name === 'cacheControl')?.bytes.toString()
  return describe(file.bytes, file.type, `max-age=${seconds}`)
}

function describe(bytes: Buffer, type: string, cacheControl = 'no-cache'): Upload {
  // Only the type itself is kept: it is compared with the bucket's list and sent back in a header.
  const mimetype = /^[\w.+-]+\/[\w.+-]+/.exec(type)?.[0].toLowerCase() ?? 'application/octet-stream'
  const seconds = /^max-age=\d{1,9}$/.test(cacheControl) ? cacheControl : 'no-cache'
  return { bytes, metadata: { mimetype, size: bytes.length, cacheControl: seconds } }
}
