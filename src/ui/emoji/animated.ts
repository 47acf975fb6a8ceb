import type { EmojiKey } from './keys'

/** A picture inside the app, as the bundler gives it: a number on the phone, an address in the browser. */
export type Asset = number

/** The animations that travel with the app, and how long each plays. scripts/emoji/animate.ts makes them. */
export const ANIMATED: Record<EmojiKey, { src: Asset; ms: number }> = {
  '1f331': { src: require('../../../assets/emoji/1f331.webp'), ms: 3280 },
  '1f389': { src: require('../../../assets/emoji/1f389.webp'), ms: 840 },
  '1f44b': { src: require('../../../assets/emoji/1f44b.webp'), ms: 920 },
  '1f44d': { src: require('../../../assets/emoji/1f44d.webp'), ms: 480 },
  '1f44f': { src: require('../../../assets/emoji/1f44f.webp'), ms: 440 },
  '1f4aa': { src: require('../../../assets/emoji/1f4aa.webp'), ms: 960 },
  '1f4af': { src: require('../../../assets/emoji/1f4af.webp'), ms: 920 },
  '1f525': { src: require('../../../assets/emoji/1f525.webp'), ms: 680 },
  '1f602': { src: require('../../../assets/emoji/1f602.webp'), ms: 1200 },
  '1f605': { src: require('../../../assets/emoji/1f605.webp'), ms: 1200 },
  '1f60a': { src: require('../../../assets/emoji/1f60a.webp'), ms: 1480 },
  '1f60c': { src: require('../../../assets/emoji/1f60c.webp'), ms: 1600 },
  '1f60d': { src: require('../../../assets/emoji/1f60d.webp'), ms: 1040 },
  '1f610': { src: require('../../../assets/emoji/1f610.webp'), ms: 360 },
  '1f614': { src: require('../../../assets/emoji/1f614.webp'), ms: 1240 },
  '1f622': { src: require('../../../assets/emoji/1f622.webp'), ms: 1120 },
  '1f624': { src: require('../../../assets/emoji/1f624.webp'), ms: 800 },
  '1f62c': { src: require('../../../assets/emoji/1f62c.webp'), ms: 720 },
  '1f62d': { src: require('../../../assets/emoji/1f62d.webp'), ms: 1200 },
  '1f62e': { src: require('../../../assets/emoji/1f62e.webp'), ms: 1360 },
  '1f634': { src: require('../../../assets/emoji/1f634.webp'), ms: 1200 },
  '1f64f': { src: require('../../../assets/emoji/1f64f.webp'), ms: 520 },
  '1f914': { src: require('../../../assets/emoji/1f914.webp'), ms: 1200 },
  '1f923': { src: require('../../../assets/emoji/1f923.webp'), ms: 600 },
  '1f92f': { src: require('../../../assets/emoji/1f92f.webp'), ms: 1680 },
  '1f971': { src: require('../../../assets/emoji/1f971.webp'), ms: 1440 },
  '1f97a': { src: require('../../../assets/emoji/1f97a.webp'), ms: 2080 },
  '1faf6': { src: require('../../../assets/emoji/1faf6.webp'), ms: 640 },
  '2728': { src: require('../../../assets/emoji/2728.webp'), ms: 1240 },
  '2764_fe0f': { src: require('../../../assets/emoji/2764_fe0f.webp'), ms: 1120 },
}
