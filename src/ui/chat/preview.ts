import { fileKind, isAudioUrl, isImageUrl } from '@/core/files/file-urls'
import { richPreview } from '@/ui/emoji/rich-media'

/** A message's words, else what was sent in their place; null for neither. */
export function previewOf(content: string | null, mediaUrl: string | null): string | null {
  const words = content?.trim()
  if (words || !mediaUrl) return words || null
  const rich = richPreview(mediaUrl)
  if (rich) return rich
  if (isAudioUrl(mediaUrl)) return '🎤 Voice note'
  if (isImageUrl(mediaUrl)) return '📷 Photo'
  return fileKind(mediaUrl) === 'video' ? '🎬 Video' : '📎 File'
}
