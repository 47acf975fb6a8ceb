import { store } from '@/platform/store'

type Chat = { uid: string; kind: 'circle' | 'dm'; id: string }

export const clearedKey = ({ uid, kind, id }: Chat) => `wendlow:chat:cleared:${kind}:${id}:${uid}`

/** Up to when somebody has cleared a chat on this phone: lists of chats don't show what was said until then either. */
export const readCleared = (chat: Chat): Promise<string | null> => store.get(clearedKey(chat)).catch(() => null)
