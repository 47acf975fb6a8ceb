// The words by which the server keeps an entry private after a review.

export const isModeratedPrivate = (error: { message?: string | null } | null | undefined): boolean =>
  (error?.message ?? '').includes('moderated:private')

export const MODERATED_PRIVATE_SENTENCE =
  "Wendlow made this entry private after a review, so it can't be shared again. It is still saved in your journal."
