import { createHmac, randomBytes, timingSafeEqual } from 'node:crypto'
import { toQR } from 'toqr'

// The numbers that every authenticator app takes for granted.
const STEP_SECONDS = 30
const DIGITS = 6

const BASE32 = 'ABCDEFGHIJKLMNOPQRSTUVWXYZ234567'

/** A new key, as the text that a person can type into an authenticator app. */
export function newTotpSecret() {
  return Array.from(randomBytes(32), (byte) => BASE32[byte % 32]).join('')
}

function fromBase32(text: string) {
  const bits = Array.from(text, (letter) => BASE32.indexOf(letter).toString(2).padStart(5, '0')).join('')
  return Buffer.from((bits.match(/.{8}/g) ?? []).map((byte) => Number.parseInt(byte, 2)))
}

export const totpStep = (now: Date) => Math.floor(now.getTime() / 1000 / STEP_SECONDS)

export function totpCode(secret: string, step: number) {
  const counter = Buffer.alloc(8)
  counter.writeBigUInt64BE(BigInt(step))
  const mac = createHmac('sha1', fromBase32(secret)).update(counter).digest()
  const number = mac.readUInt32BE((mac.at(-1) ?? 0) & 15) & 0x7fffffff
  return String(number % 10 ** DIGITS).padStart(DIGITS, '0')
}

/**
 * The step that a code belongs to, or null when it fits none: the clocks may be one step apart. A step up to `lastUsed`
 * no longer counts, so that a code seen over a shoulder opens nothing.
 */
export function matchTotp(secret: string, code: string, now: Date, lastUsed: number) {
  const step = totpStep(now)
  const given = Buffer.from(code)
  for (const candidate of [step, step - 1, step + 1]) {
    const expected = Buffer.from(totpCode(secret, candidate))
    if (candidate > lastUsed && given.length === expected.length && timingSafeEqual(given, expected)) return candidate
  }
  return null
}

export function totpUri(secret: string, issuer: string, account: string) {
  const label = `${encodeURIComponent(issuer)}:${encodeURIComponent(account)}`
  const query = new URLSearchParams({
    algorithm: 'SHA1',
    digits: `${DIGITS}`,
    issuer,
    period: `${STEP_SECONDS}`,
    secret,
  })
  return `otpauth://totp/${label}?${query}`
}

/** The text as a QR code in SVG, one path of dark modules inside the quiet border that scanners need. */
export function qrSvg(text: string) {
  const modules = toQR(text)
  const side = Math.sqrt(modules.length)
  const path = Array.from(modules, (dark, at) => (dark ? `M${at % side} ${Math.floor(at / side)}h1v1h-1z` : '')).join(
    '',
  )
  const box = `viewBox="-4 -4 ${side + 8} ${side + 8}"`
  return `<svg xmlns="http://www.w3.org/2000/svg" ${box}><path fill="white" d="M-4 -4h99v99h-99z"/><path d="${path}"/></svg>`
}
