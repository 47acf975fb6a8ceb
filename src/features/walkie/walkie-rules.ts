/** Where notes are said: in a circle, or between two people. */
export type WalkiePlace = { kind: 'circle' | 'dm'; id: string }

export type WalkieNote = {
  id: string
  senderId: string
  /** How its sender is called; null for whoever can't be seen any more. */
  senderName: string | null
  durationMs: number
  path: string
  createdAt: string
}

/** The tables of a place, and as what its notes are reported. */
export const PLACES = {
  circle: { table: 'walkie_notes', column: 'circle_id', report: 'walkie_note' },
  dm: { table: 'dm_walkie_notes', column: 'conversation_id', report: 'dm_walkie_note' },
} as const

export const SHORTEST_MS = 700
export const LONGEST_MS = 60_000
export const KEEP_DAYS = [7, 30, 90] as const
/** Two people's notes aren't theirs to keep longer. */
export const DM_KEEP_DAYS = 30
export const SPEEDS = [1, 1.5, 2] as const

/** "4 s", and from a minute on "1:05". */
export function lengthWords(ms: number): string {
  const seconds = Math.max(1, Math.round(ms / 1000))
  return seconds < 60 ? `${seconds} s` : `${Math.floor(seconds / 60)}:${String(seconds % 60).padStart(2, '0')}`
}

/** Where a note's file lies. The server takes no row that names another one. */
export const pathOf = ({ kind, id }: WalkiePlace, senderId: string, noteId: string): string =>
  `${kind === 'dm' ? 'dm/' : ''}${id}/${senderId}/${noteId}.m4a`
