import { settings } from '@/core/settings'
import { ANIMATED } from './animated'
import type { EmojiKey } from './keys'

// A sticker or a GIF that somebody posts is no file of theirs: the media field holds one line of text that names it.

export type RichMedia =
  | { kind: 'sticker'; provider: 'noto'; code: EmojiKey }
  | { kind: 'gif' | 'sticker'; provider: 'klipy'; slug: string; width: number; height: number; url: string }

/** Where the provider's pictures may come from. A posted value is another person's text: nothing else is loaded. */
const MEDIA_HOSTS = ['static', ...Array.from({ length: 10 }, (_, n) => `static${n}`)].map((name) => `${name}.klipy.com`)

/** Working on this machine, the local backend plays the provider's part. */
const LOCAL_PICTURES =
  __DEV__ || /^http:\/\/(127\.0\.0\.1|localhost)(:|\/|$)/.test(settings.backendUrl)
    ? `${settings.backendUrl}/gifs/`
    : undefined

const APP_STICKER = /^sticker:noto:([0-9a-f]{2,6}(?:_[0-9a-f]{2,6}){0,7})$/
const PROVIDER_ITEM = /^(gif|sticker):klipy:([A-Za-z0-9-]{1,120}):([0-9]{1,4})x([0-9]{1,4}):(\S+)$/

export function isMediaUrl(url: unknown): url is string {
  if (typeof url !== 'string' || /\s/.test(url)) return false
  const host = /^https:\/\/([^/]+)\/./.exec(url)?.[1]
  if (host !== undefined && MEDIA_HOSTS.includes(host)) return true
  return LOCAL_PICTURES !== undefined && url.startsWith(LOCAL_PICTURES) && url.length > LOCAL_PICTURES.length
}

/** Whether a media field names a sticker or a GIF, and not a stored file. */
export const isRich = (value?: string | null): value is string => /^(gif|sticker):/.test(value ?? '')

export function parseRich(value?: string | null): RichMedia | null {
  if (!value) return null
  const code = APP_STICKER.exec(value)?.[1]
  if (code) return Object.hasOwn(ANIMATED, code) ? { kind: 'sticker', provider: 'noto', code } : null
  const [, kind, slug = '', width, height, url] = PROVIDER_ITEM.exec(value) ?? []
  if (!kind || !isMediaUrl(url)) return null
  return {
    kind: kind as 'gif' | 'sticker',
    provider: 'klipy',
    slug,
    width: Number(width),
    height: Number(height),
    url,
  }
}

/** Width by height. The numbers are another person's: a line of no height, or one through the whole chat, is cut to a picture. */
export const shapeOf = ({ width, height }: { width: number; height: number }): number =>
  width > 0 && height > 0 ? Math.min(4, Math.max(1 / 3, width / height)) : 1

export function encodeRich(media: RichMedia): string {
  if (media.provider === 'noto') return `sticker:noto:${media.code}`
  const { kind, slug, width, height, url } = media
  return `${kind}:klipy:${slug}:${Math.round(width)}x${Math.round(height)}:${url}`
}

/** The word for a sticker or a GIF in chat lists and quotes; null for anything else. */
export function richPreview(value?: string | null): 'GIF' | 'Sticker' | null {
  if (!isRich(value)) return null
  return parseRich(value)?.kind === 'gif' ? 'GIF' : 'Sticker'
}
