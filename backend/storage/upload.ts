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
  const answer = new Response(new Uint8Array(await call.body(MAX_BYTES)), { headers: { 'content-type': type } })
  const form = await answer.formData().catch(() => null)
  if (!form) throw refusal(400, 'InvalidRequest', 'The form can not be read')
  // The app's own types know FormData as the phone has it, which can't be read.
  const fields = new Map(form as unknown as Iterable<[string, string | File]>)
  const file = [...fields.values()].find((value) => typeof value !== 'string')
  if (!file) throw refusal(400, 'InvalidRequest', 'The form holds no file')
  return describe(Buffer.from(await file.arrayBuffer()), file.type, `max-age=${fields.get('cacheControl')}`)
}

function describe(bytes: Buffer, type: string, cacheControl = 'no-cache'): Upload {
  // Only the type itself is kept: it is compared with the bucket's list and sent back in a header.
  const mimetype = /^[\w.+-]+\/[\w.+-]+/.exec(type)?.[0].toLowerCase() ?? 'application/octet-stream'
  const seconds = /^max-age=\d{1,9}$/.test(cacheControl) ? cacheControl : 'no-cache'
  return { bytes, metadata: { mimetype, size: bytes.length, cacheControl: seconds } }
}
