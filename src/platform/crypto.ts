import { digest, getRandomValues, randomUUID } from 'expo-crypto'

// The phone's JavaScript has no `crypto`. Without it the backend's client would guard a browser sign-in with a secret
// that can be guessed, and send it along with the request.
if (!('crypto' in globalThis)) {
  Object.assign(globalThis, { crypto: { getRandomValues, randomUUID, subtle: { digest } } })
}
