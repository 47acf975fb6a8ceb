import { clearDraft, readDraft, writeDraft } from '@/core/data/drafts'
import { forgetKeptPhoto } from '@/core/files/kept-photos'
import type { ChatMessage, ThreadKey } from './chat-message'

// Photos, recordings and files that haven't gone out stay with their thread until they are sent once more or thrown away.
// Signing out asks about them as about any draft.

const placeOf = ({ uid, kind, id, channelId }: ThreadKey) => `draft:chat-unsent:${uid}:${kind}:${id}:${channelId ?? ''}`

/** Of all messages of a thread. */
export async function keepUnsent(key: ThreadKey, messages: readonly ChatMessage[]): Promise<void> {
  // Words on their way stand in their composer's draft.
  const unsent = messages.filter(({ sending, mediaUrl, file }) => sending && (mediaUrl || file))
  await (unsent.length > 0 ? writeDraft(placeOf(key), unsent) : clearDraft(placeOf(key)))
}

/** What was under way when the app ended didn't go out, as far as the phone knows. */
export async function readUnsent(key: ThreadKey): Promise<ChatMessage[]> {
  const unsent = await readDraft<ChatMessage[]>(placeOf(key))
  return (Array.isArray(unsent) ? unsent : []).map((message) => ({ ...message, sending: 'failed' }))
}

export async function forgetFile({ file }: ChatMessage): Promise<void> {
  if (file) await forgetKeptPhoto(file.uri)
}
