import type { IconName } from '@/ui/icon'

/** What a circle is for, in the order in which it is picked. */
export const CIRCLE_KINDS = ['general', 'poetry', 'thoughts', 'fitness', 'study', 'support'] as const
export type CircleKind = (typeof CIRCLE_KINDS)[number]

export const asCircleKind = (value: unknown): CircleKind => CIRCLE_KINDS.find((kind) => kind === value) ?? 'general'

type KindWords = { label: string; icon: IconName; blurb: string; promptLabel: string }

export const CIRCLE_KIND_META: Record<CircleKind, KindWords> = {
  general: {
    label: 'General',
    icon: 'people-outline',
    blurb: 'A small private space for whatever comes up.',
    promptLabel: "Today's question",
  },
  poetry: {
    label: 'Poetry',
    icon: 'book-outline',
    blurb: 'Share a line a day. Nobody sees yours until they write theirs.',
    promptLabel: "Today's line",
  },
  thoughts: {
    label: 'Thoughts',
    icon: 'chatbox-ellipses-outline',
    blurb: 'Loose, unfinished thinking. No pressure to be polished.',
    promptLabel: "Today's thought",
  },
  fitness: {
    label: 'Fitness',
    icon: 'barbell-outline',
    blurb: 'Train together and keep each other honest.',
    promptLabel: "Today's check-in",
  },
  study: {
    label: 'Study',
    icon: 'school-outline',
    blurb: 'Learn alongside people going through the same thing.',
    promptLabel: "Today's review",
  },
  support: {
    label: 'Support',
    icon: 'heart-outline',
    blurb: 'A quiet room for the harder days.',
    promptLabel: "Today's check-in",
  },
}
