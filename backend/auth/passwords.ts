import { randomBytes, type ScryptOptions, scrypt, timingSafeEqual } from 'node:crypto'
import { promisify } from 'node:util'
import { inTurns } from '../in-turns.ts'
import { tooManyTries } from './refusals.ts'

const work = promisify<string, Buffer, number, ScryptOptions, Buffer>(scrypt)
const COST = { N: 16384, r: 8, p: 1 }

// Two at a time. The work takes the threads that also read files, and nobody's photo should wait for it.
const turns = inTurns(2)
const derive = (password: string, salt: Buffer) => turns('', () => work(password, salt, 32, COST))

const MOST_WAITING = 20
const waiting = new Map<string, number>()

/** Refuses whoever has many passwords looked at already: all others would wait for theirs. */
export async function inQueue<T>(sender: string, work: () => Promise<T>): Promise<T> {
  const own = waiting.get(sender) ?? 0
  if (own >= MOST_WAITING) throw tooManyTries()
  waiting.set(sender, own + 1)
  try {
    return await work()
  } finally {
    const left = (waiting.get(sender) ?? 1) - 1
    if (left > 0) waiting.set(sender, left)
    else waiting.delete(sender)
  }
}

const SHORTEST = 6

/** The first guesses of anybody who tries to get in. */
const KNOWN = new Set([
  '123456',
  '1234567',
  '12345678',
  '123456789',
  'password',
  'password1',
  'qwerty',
  '111111',
  'abc123',
])

export function passwordFault(password: string): { reason: 'length' | 'pwned'; message: string } | null {
  if (password.length < SHORTEST) {
    return { reason: 'length', message: `Password should be at least ${SHORTEST} characters.` }
  }
  if (KNOWN.has(password.toLowerCase())) {
    return {
      reason: 'pwned',
      message: 'Password is known to be weak and easy to guess, please choose a different one.',
    }
  }
  return null
}

export async function hashPassword(password: string) {
  const salt = randomBytes(16)
  const key = await derive(password, salt)
  return `${salt.toString('base64')}.${key.toString('base64')}`
}

/** Without a stored hash the work is done all the same, so that the time of an answer doesn't tell who has an account. */
export async function isPassword(password: string, stored: string | null) {
  const [salt = '', key = ''] = (stored ?? '.').split('.')
  const given = await derive(password, Buffer.from(salt, 'base64'))
  const expected = Buffer.from(key, 'base64')
  return expected.length === given.length && timingSafeEqual(given, expected)
}
