import type { EmojiKey } from './keys'

/**
 * The larger animations in the backend's bucket "emoji", as "v1/<key>.webp", and how long each plays: only files that
 * are there. The set has none of its own yet.
 */
export const REMOTE_MS: Record<EmojiKey, number> = {}
