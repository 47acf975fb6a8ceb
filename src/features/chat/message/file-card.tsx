import { FileLine } from '@/ui/chat/file-line'
import type { ChatMessage } from '../thread/chat-message'
import { fileFace } from './message-rules'

type Props = { message: ChatMessage; bytes?: number }

/** A file that was sent along; a press on its bubble opens it. */
export const FileCard = ({ message, bytes }: Props) => (
  <FileLine
    {...fileFace(message)}
    path={message.mediaUrl}
    bytes={bytes}
    words={message.sending && SENDING[message.sending]}
  />
)

const SENDING = { 'under way': 'Sending…', failed: 'Not sent' }
