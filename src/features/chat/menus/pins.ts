/** A message that stands at the top of its channel. */
export type Pin = {
  id: string
  userId: string | null
  content: string
  mediaUrl: string | null
  createdAt: string
}

export const pinLine = ({ content, mediaUrl }: Pin): string =>
  content.trim() || (mediaUrl ? '📎 Attachment' : 'Message')
