/** Left on the phone by somebody who has to sign in anew before the account can be deleted. */
export type DeleteIntent = { uid: string; at: number }

export const DELETE_INTENT_KEY = 'wendlow:delete-intent'
export const DELETE_INTENT_MS = 900_000

export function readIntent(text: string | null): DeleteIntent | null {
  try {
    const { uid, at } = JSON.parse(text ?? '') ?? {}
    return typeof uid === 'string' && typeof at === 'number' ? { uid, at } : null
  } catch {
    return null
  }
}
