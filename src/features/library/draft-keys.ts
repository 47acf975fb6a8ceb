import { clearDraft } from '@/core/data/drafts'

/** What a person writes about one thing, each kept on the phone until it is saved. */
const FIELDS = ['note', 'entry', 'quote', 'labels', 'label', 'heads up'] as const

export const itemDraftKey = (uid: string, itemId: string, field: (typeof FIELDS)[number]): string =>
  `wendlow:library:draft:${uid}:${itemId}:${field}`

/** The thing was taken off its shelf, and nothing of it is left to write about. */
export const dropItemDrafts = (uid: string, itemId: string): Promise<unknown> =>
  Promise.all(FIELDS.map((field) => clearDraft(itemDraftKey(uid, itemId, field))))
