// Writes the sound that says that a step's time is up: node scripts/make-chime.ts
import { mkdirSync, writeFileSync } from 'node:fs'

const RATE = 22_050
const SECONDS = 1.8

/** Two tones, the second a fourth higher, each struck and left to fade. */
const TONES = [
  { hertz: 659.26, at: 0 },
  { hertz: 880, at: 0.28 },
]

const samples = Int16Array.from({ length: RATE * SECONDS }, (_, n) => {
  const now = n / RATE
  const sum = TONES.reduce((heard, { hertz, at }) => {
    const since = now - at
    if (since < 0) return heard
    const loud = Math.min(1, since / 0.008) * Math.exp(-since * 3.6)
    const wave = Math.sin(2 * Math.PI * hertz * since) + 0.25 * Math.sin(4 * Math.PI * hertz * since)
    return heard + loud * wave
  }, 0)
  const end = Math.min(1, (SECONDS - now) / 0.05)
  return Math.round(sum * end * 0.42 * 32_767)
})

const head = Buffer.alloc(44)
head.write('RIFF', 0)
head.writeUInt32LE(36 + samples.byteLength, 4)
head.write('WAVEfmt ', 8)
head.writeUInt32LE(16, 16)
head.writeUInt16LE(1, 20)
head.writeUInt16LE(1, 22)
head.writeUInt32LE(RATE, 24)
head.writeUInt32LE(RATE * 2, 28)
head.writeUInt16LE(2, 32)
head.writeUInt16LE(16, 34)
head.write('data', 36)
head.writeUInt32LE(samples.byteLength, 40)

mkdirSync('assets/sounds', { recursive: true })
writeFileSync('assets/sounds/timer-chime.wav', Buffer.concat([head, Buffer.from(samples.buffer)]))
