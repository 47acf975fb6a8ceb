import { createHmac, randomBytes, timingSafeEqual } from 'node:crypto'
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import type { Claims } from './db.ts'

/** The key that every app build sends along. It grants nothing: with it alone a caller has the role anon. */
export const PUBLISHABLE_KEY = process.env.BACKEND_KEY || 'local-publishable-key'

const HEADER = encode({ alg: 'HS256', typ: 'JWT' })
const ROLES = ['anon', 'authenticated', 'service_role']

let secret: Buffer = randomBytes(32)

/** Reads the signing secret of a data folder, or makes it on the first start. Without it, tokens end with the process. */
export function keepSecretIn(dataDir: string): void {
  const file = join(dataDir, 'token-secret')
  mkdirSync(dataDir, { recursive: true, mode: 0o700 })
  try {
    writeFileSync(file, randomBytes(32).toString('hex'), { flag: 'wx', mode: 0o600 })
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code !== 'EEXIST') throw error
  }
  const text = readFileSync(file, 'utf8').trim()
  if (!/^[0-9a-f]{64}$/.test(text)) throw new Error(`${file} doesn't hold a secret. Remove it to make a new one.`)
  secret = Buffer.from(text, 'hex')
}

/** A token of these claims that ends after so many seconds. */
export function signToken(claims: Record<string, unknown>, seconds: number): string {
  const now = Math.floor(Date.now() / 1000)
  const text = `${HEADER}.${encode({ ...claims, iat: now, exp: now + seconds })}`
  return `${text}.${signature(text).toString('base64url')}`
}

/** The claims of a token that this backend signed as a caller's and that hasn't ended, else null. */
export function readToken(text: string): Claims | null {
  const claims = readSigned(text)
  return claims && ROLES.includes(String(claims.role)) ? (claims as Claims) : null
}

/** The claims of any token that this backend signed and that hasn't ended: links to files have no role. */
export function readSigned(text: string): Record<string, unknown> | null {
  const [header, body, given, ...rest] = text.split('.')
  if (header !== HEADER || !body || !given || rest.length > 0) return null
  const wanted = signature(`${header}.${body}`)
  const got = Buffer.from(given, 'base64url')
  if (got.length !== wanted.length || !timingSafeEqual(got, wanted)) return null
  const claims = JSON.parse(Buffer.from(body, 'base64url').toString())
  return claims.exp > Date.now() / 1000 ? claims : null
}

function signature(text: string): Buffer {
  return createHmac('sha256', secret).update(text).digest()
}

function encode(value: object): string {
  return Buffer.from(JSON.stringify(value)).toString('base64url')
}
