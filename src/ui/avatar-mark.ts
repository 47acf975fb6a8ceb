import { backend } from '@/core/backend'

/** The drawn marks that a person may choose instead of a photo, in the order they are offered. */
export const AVATAR_MARKS = ['lamp', 'leaf', 'moon', 'wave', 'hill'] as const

export type AvatarMark = (typeof AVATAR_MARKS)[number]

export const isAvatarMark = (value: unknown): value is AvatarMark => AVATAR_MARKS.includes(value as AvatarMark)

let ready = false

/** Whether the server stores marks already: only then may `avatar_mark` be asked for. A "no" is asked again next time. */
export async function avatarMarkReady(): Promise<boolean> {
  if (!ready) {
    const { error } = await backend.from('users').select('avatar_mark').limit(0)
    ready = error === null
  }
  return ready
}

/** The letter that stands for a person without a picture. */
export function initialOf(name?: string | null): string {
  const [first = '?'] = name?.trim() ?? ''
  return first.toUpperCase()
}
