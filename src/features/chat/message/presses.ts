import { signChatMedia } from '@/core/files/chat-media'
import { fileNameFromUrl } from '@/core/files/file-urls'
import { openFile } from '@/ui/chat/open-file'
import { tap } from '@/ui/haptics'
import type { ChatMessage } from '../thread/chat-message'
import { type Photo, photoOf } from './message-photo'
import type { Media } from './message-rules'

/** Where a press on a message may lead. Its chat opens them. */
export type Doors = {
  menu: (message: ChatMessage) => void
  reply: (message: ChatMessage) => void
  /** Shows it large for as long as its message is there. */
  photo: (photo: Photo, of: ChatMessage) => void
  jumpTo: (id: string) => void
}

/** What a press on a message does, if anything: stickers and voices take theirs themselves, and the line below an unsent voice. */
export function pressOf(message: ChatMessage, media: Media | null, doors: Doors): (() => void) | undefined {
  const { mediaUrl, replyToId, sending, viewOnce } = message
  if (sending === 'failed') return media === 'voice' ? undefined : () => doors.menu(message)
  const photo = media === 'photo' && !viewOnce && photoOf(message)
  if (photo) {
    return () => {
      tap()
      doors.photo(photo, message)
    }
  }
  if (media === 'file' && mediaUrl && !sending)
    return () => void openFile(mediaUrl, () => signChatMedia(mediaUrl), fileNameFromUrl(mediaUrl))
  if (!media && replyToId && !sending) {
    return () => {
      tap()
      doors.jumpTo(replyToId)
    }
  }
}
