import type { EmojiKey } from './keys'

/**
 * The larger animations in the backend's bucket "emoji", as "v1/<key>.webp", and how long each plays: only files that
 * are there. scripts/emoji/animate.ts makes them and writes this table.
 */
export const REMOTE_MS: Record<EmojiKey, number> = {
  '1f331': 5200,
  '1f389': 1280,
  '1f44b': 1400,
  '1f44d': 720,
  '1f44f': 680,
  '1f4aa': 1440,
  '1f4af': 1400,
  '1f525': 1040,
  '1f600': 2120,
  '1f602': 1800,
  '1f605': 1800,
  '1f60a': 2240,
  '1f60c': 2400,
  '1f60d': 1560,
  '1f610': 560,
  '1f614': 1880,
  '1f622': 1680,
  '1f624': 1200,
  '1f62c': 1080,
  '1f62d': 1800,
  '1f62e': 2040,
  '1f634': 1800,
  '1f64f': 800,
  '1f914': 1800,
  '1f923': 920,
  '1f92f': 2520,
  '1f971': 2160,
  '1f97a': 3120,
  '1faf6': 1320,
  '2728': 1880,
  '2764_fe0f': 1800,
}
