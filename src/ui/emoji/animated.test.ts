import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { ANIMATED } from './animated'
import { animationFor } from './animation-for'
import { REMOTE_MS } from './remote-lengths'

const OWN = join(__dirname, '../../../assets/emoji')
const IN_BUCKET = join(__dirname, '../../../backend/files/emoji/v1')

/** How often a WebP picture plays, and how long once takes. */
function playOf(folder: string, key: string): { times: number; ms: number } {
  const bytes = readFileSync(join(folder, `${key}.webp`))
  let [times, ms] = [0, 0]
  for (let at = 12; at < bytes.length; ) {
    const [kind, size] = [bytes.toString('latin1', at, at + 4), bytes.readUInt32LE(at + 4)]
    if (kind === 'ANIM') times = bytes.readUInt16LE(at + 12)
    if (kind === 'ANMF') ms += bytes.readUIntLE(at + 20, 3)
    at += 8 + size + (size % 2)
  }
  return { times, ms }
}

test.each(Object.entries(ANIMATED))('%s plays once, for as long as the table says', (key, { ms }) => {
  expect(playOf(OWN, key)).toEqual({ times: 1, ms })
})

test('the larger files play once too, and every one of the app has one', () => {
  const keys = Object.keys(REMOTE_MS)
  expect(Object.fromEntries(keys.map((key) => [key, playOf(IN_BUCKET, key).ms]))).toEqual(REMOTE_MS)
  expect(keys.filter((key) => playOf(IN_BUCKET, key).times !== 1)).toEqual([])
  expect(Object.keys(ANIMATED).filter((key) => !keys.includes(key))).toEqual([])
})

test('small emoji stay inside the app, big ones prefer the larger file', () => {
  const there = { ready: true, failed: new Set<string>() }
  Object.assign(REMOTE_MS, { '1f525': 1400, '1f3a1': 7280 })
  const key = (...asked: Parameters<typeof animationFor>) => {
    const found = animationFor(...asked)
    return found && `${found.key} ${found.stored ? 'stored' : 'own'} ${found.ms}`
  }
  expect(key('❤', false, there)).toBe('2764_fe0f own 1120')
  expect(key('🔥', false, there)).toBe('1f525 own 680')
  expect(key('🔥', true, there)).toBe('1f525 stored 1400')
  expect(key('🔥', true, { ready: true, failed: new Set(['1f525']) })).toBe('1f525 own 680')
  expect(key('🔥', true, { ready: false, failed: new Set() })).toBe('1f525 own 680')
  expect(key('🎡', false, there)).toBe('1f3a1 stored 7280')
  expect(key('📝', true, there)).toBeUndefined()
})
