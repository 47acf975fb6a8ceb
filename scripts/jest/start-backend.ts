import { existsSync } from 'node:fs'

/** One local backend for the whole run; tests find it under BACKEND_URL and make their own people on it. */
export default async function start() {
  if (process.env.BACKEND_URL) return
  if (!existsSync('backend/testing.ts')) return
  const { startBackend } = await import('../../backend/testing.ts')
  const backend = await startBackend()
  process.env.BACKEND_URL = backend.url
  process.env.BACKEND_KEY = backend.key
  process.env.EXPO_PUBLIC_BACKEND_URL = backend.url
  process.env.EXPO_PUBLIC_BACKEND_KEY = backend.key
  Object.assign(globalThis, { stopBackend: backend.stop })
}
