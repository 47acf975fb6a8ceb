import { FileLine } from '@/ui/chat/file-line'
import type { ChatMessage } from '../thread/chat-message'
import { fileFace } from './message-rules'

/** A file that was sent along; a press on its bubble opens it. */
export const FileCard = ({ message }: { message: ChatMessage }) => (
  <FileLine {...fileFace(message)} words={message.sending ? SENDING[message.sending] : 'Tap to open'} />
)

const SENDING = { 'under way': 'Sending…', failed: 'Not sent' }
