import { type Call, Refusal } from '../http.ts'

export const refusal = (status: number, code: string, message: string) =>
  new Refusal(status, { statusCode: String(status), code, error: code, message })

const invalid = () => refusal(400, 'InvalidRequest', 'The request holds something else than it should')

export async function fieldsOf(call: Call): Promise<Record<string, unknown>> {
  const body = await call.json()
  if (body === null || typeof body !== 'object') throw invalid()
  return body as Record<string, unknown>
}

export function textsOf(value: unknown): string[] {
  if (Array.isArray(value) && value.every((text) => typeof text === 'string')) return value
  throw invalid()
}

export const notFound = () => refusal(404, 'NoSuchKey', 'Object not found')

/** The database's refusals in the words of the file service. */
export function asRefusal(error: unknown) {
  const { code, message = '' } = error as { code?: string; message?: string }
  if (code === '23505') return refusal(409, 'Duplicate', 'The resource already exists')
  if (code === '42501') return refusal(403, 'Unauthorized', 'new row violates row-level security policy')
  if (code === '23503') return refusal(404, 'NoSuchBucket', 'Bucket not found')
  if (code === '23514') return refusal(400, 'InvalidKey', 'Invalid key')
  if (code === '54000') return refusal(413, 'EntityTooLarge', message)
  if (code === '22023') return refusal(415, 'InvalidMimeType', message)
  return error
}
