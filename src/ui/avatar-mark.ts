/** The drawn marks that a person may choose instead of a photo, in the order they are offered. */
export const AVATAR_MARKS = ['lamp', 'leaf', 'moon', 'wave', 'hill'] as const

export type AvatarMark = (typeof AVATAR_MARKS)[number]

export const isAvatarMark = (value: unknown): value is AvatarMark => AVATAR_MARKS.includes(value as AvatarMark)

/** The letter that stands for a person without a picture. */
export function initialOf(name?: string | null): string {
  const [first = '?'] = name?.trim() ?? ''
  return first.toUpperCase()
}
