import type { IconName } from './icon-name'

/** What the server wrote down for a person to hear of. */
export type Notice = {
  id: string
  actorId: string | null
  actorName: string | null
  actorUsername: string | null
  actorAvatarUrl: string | null
  actorMark: string | null
  type: string
  targetType: string | null
  targetId: string | null
  summary: string | null
  metadata: Record<string, unknown>
  isRead: boolean
  createdAt: string | null
}

/** How the inbox shows one type of notice. */
export type NoticeType = {
  icon: IconName
  /** What it says after its actor's name, where the server gave no summary. */
  words?: string
  /** The words are a whole sentence, which nobody is named before. */
  whole?: true
  /** The words stand nowhere else: all of them are shown. */
  uncut?: true
  /** Makes the sentence that is shown, from the summary or the words. */
  sentence?: (notice: Notice, said: string, now: Date) => string
  /** The path that a tap opens where the server named none, whether or not the app has it yet. */
  target?: (notice: Notice) => string | null
  /** `target` comes before the path that the server named. */
  targetFirst?: true
}

/** A path that ends in an id from a notice; null when there is none. */
export const noticePath = (folder: string, id: unknown): string | null =>
  typeof id === 'string' && id !== '' ? `/${folder}/${encodeURIComponent(id)}` : null

/** The team or circle that a notice names. */
export const groupPath = ({ metadata }: Notice): string | null =>
  noticePath('team', metadata.vision_id) ?? noticePath('circle', metadata.circle_id)
