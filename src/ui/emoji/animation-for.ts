import { ANIMATED, type Asset } from './animated'
import { type EmojiKey, emojiKey } from './keys'
import { currentRemote, type Remote, remoteFor } from './remote'

export type Animation = {
  src: Asset | { uri: string; cacheKey: string }
  ms: number
  key: EmojiKey
  /** True for a file of the backend. */
  stored: boolean
}

/** An emoji's animation: small ones never touch the network, big ones (56 points and more) prefer the larger file. */
export function animationFor(emoji: string, big = false, remote: Remote = currentRemote()): Animation | undefined {
  const key = emojiKey(emoji)
  const variants = [key, key.replaceAll('_fe0f', ''), `${key}_fe0f`]
  const own = variants.find((variant) => Object.hasOwn(ANIMATED, variant))
  const inside = own && ANIMATED[own] ? { ...ANIMATED[own], key: own, stored: false } : undefined
  if (inside && !big) return inside
  for (const variant of variants) {
    const file = remoteFor(variant, remote)
    if (file) {
      return { src: { uri: file.url, cacheKey: `emoji-${variant}` }, ms: file.ms, key: variant, stored: true }
    }
  }
  return inside
}
