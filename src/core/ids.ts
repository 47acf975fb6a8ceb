import '@/platform/crypto'

/** Sixteen bytes that nobody can foretell. Where there is no `crypto`, ids still have to be made: they are unique, at least. */
const randomBytes = () =>
  globalThis.crypto?.getRandomValues?.(new Uint8Array(16)) ??
  Uint8Array.from({ length: 16 }, () => Math.floor(Math.random() * 256))

/** An id for a row made on the phone. */
export function uuidv4(): string {
  const bytes = randomBytes()
  bytes.set([((bytes[6] ?? 0) & 0x0f) | 0x40], 6)
  bytes.set([((bytes[8] ?? 0) & 0x3f) | 0x80], 8)
  const digits = Array.from(bytes, (byte) => byte.toString(16).padStart(2, '0')).join('')
  return digits.replace(/^(.{8})(.{4})(.{4})(.{4})(.{12})$/, '$1-$2-$3-$4-$5')
}

/** An id that the same text always gives, and hardly any other. */
export function uuidOf(text: string): string {
  const digits = [0x9e3779b9, 0x85ebca6b, 0xc2b2ae35, 0x27d4eb2f].map((seed) => {
    let hash = seed
    for (let at = 0; at < text.length; at += 1) {
      hash = Math.imul(hash ^ text.charCodeAt(at), 0x5bd1e995)
      hash ^= hash >>> 15
    }
    return (hash >>> 0).toString(16).padStart(8, '0')
  })
  return digits.join('').replace(/^(.{8})(.{4}).(.{3}).(.{3})(.{12})$/, '$1-$2-4$3-8$4-$5')
}

/** Whether a text can be a row's id. A link may hold anything, and the server refuses to look for what is none. */
export const isId = (text: string): boolean => /^[\da-f]{8}(-[\da-f]{4}){3}-[\da-f]{12}$/i.test(text)
