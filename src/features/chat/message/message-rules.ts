import { type FileKind, fileKind, fileNameFromUrl, isAudioUrl, isImageUrl } from '@/core/files/file-urls'
import type { IconName } from '@/core/icon-name'
import { mentionsUser } from '@/features/circles/chat/mentions'
import { isRich, richPreview } from '@/ui/emoji/rich-media'
import type { ChatMessage } from '../thread/chat-message'

export type Media = 'rich' | 'photo' | 'voice' | 'file'

type Sent = Pick<ChatMessage, 'content' | 'mediaUrl' | 'file'>

/** What is sent along with the words. A file of this phone says by itself what it is: its address has no ending. */
export function mediaOf({ mediaUrl, file }: Sent): Media | null {
  if (file) return file.kind
  if (!mediaUrl) return null
  if (isRich(mediaUrl)) return 'rich'
  if (isImageUrl(mediaUrl)) return 'photo'
  return isAudioUrl(mediaUrl) ? 'voice' : 'file'
}

const MEDIA_WORDS = { photo: '📷 Photo', voice: '🎤 Voice note', file: '📎 File' }

/** A message in one line, for whoever answers it or sees it in a list; empty when there is nothing to tell. */
export function messageLine(message: Sent): string {
  const media = mediaOf(message)
  return (
    message.content.trim() || (media === 'rich' ? richPreview(message.mediaUrl) : media && MEDIA_WORDS[media]) || ''
  )
}

export type ReactionGroup = { emoji: string; count: number; mine: boolean }

/** The reactions by emoji, in the order in which each first came. */
export function reactionGroups(reactions: ChatMessage['reactions'], uid: string): ReactionGroup[] {
  const groups = new Map<string, ReactionGroup>()
  for (const { emoji, userId } of reactions) {
    const { count, mine } = groups.get(emoji) ?? { count: 0, mine: false }
    groups.set(emoji, { emoji, count: count + 1, mine: mine || userId === uid })
  }
  return [...groups.values()]
}

/** Whether somebody else's message names the person or answers them. */
export const isForMe = (message: ChatMessage, replied: ChatMessage | null, uid: string, username: string): boolean =>
  message.userId !== uid && (mentionsUser(message.content, username) || replied?.userId === uid)

const FILE_ICONS: Record<FileKind, IconName> = {
  pdf: 'document-text',
  doc: 'document',
  sheet: 'grid',
  zip: 'archive',
  video: 'videocam',
  text: 'reader',
  file: 'attach',
}

/** How a file is shown: its own name while it is on this phone, later what it is stored as. */
export function fileFace({ mediaUrl, file }: Sent): { name: string; icon: IconName } {
  const name = file?.name || (mediaUrl ? fileNameFromUrl(mediaUrl) : 'file')
  return { name, icon: FILE_ICONS[fileKind(name)] }
}
