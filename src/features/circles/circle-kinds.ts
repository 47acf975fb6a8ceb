export const CIRCLE_KINDS = ['general', 'poetry', 'thoughts', 'fitness', 'study', 'support'] as const
export type CircleKind = (typeof CIRCLE_KINDS)[number]

export const asCircleKind = (value: unknown): CircleKind => CIRCLE_KINDS.find((kind) => kind === value) ?? 'general'
