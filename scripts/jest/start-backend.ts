import { startBackend } from '../../backend/testing.ts'
import { environmentAt } from '../tools/stand-ins.ts'

/** One local backend for the whole run; tests find it under BACKEND_URL and make their own people on it. */
export default async function start() {
  if (process.env.BACKEND_URL) return
  const backend = await startBackend()
  process.env.BACKEND_URL = backend.url
  process.env.BACKEND_KEY = backend.key
  Object.assign(process.env, environmentAt(backend.url))
  process.env.EXPO_PUBLIC_BACKEND_KEY = backend.key
  Object.assign(globalThis, { stopBackend: backend.stop })
}
