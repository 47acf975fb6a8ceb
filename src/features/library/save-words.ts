const FULL = 'Up next holds five. Move one back to its shelf first.'

/** What a person reads when something of the library couldn't be saved, for `failureWords` and `useAction`. */
export const libraryWords = (
  otherwise = 'Could not save. Nothing was lost. Check your connection and try again.',
): Readonly<Record<string, string>> => ({
  23505: 'That is already on your shelves.',
  library_dates_ok: 'The finish date cannot be before the start date.',
  library_labels_sane: 'Twelve labels is the most one thing can hold.',
  library_feel_tags_ok: 'Three feel tags is the most one thing can hold.',
  library_heads_up_ok: 'That heads up tag is too long, or there are too many.',
  // A field lets nobody write more: only what two phones wrote can be longer, put together.
  library_items_note_check:
    'With what another phone has added, this is longer than the 4,000 letters that a note can hold. Shorten it, then save.',
  up_next_full: FULL,
  library_up_next_range: FULL,
  offline: 'No connection right now. Nothing was lost. Try again.',
  otherwise,
})

/** The same for a press that is taken back on the screen: nobody is told of it that nothing was lost. */
export const pressWords = (otherwise: string) => ({ ...libraryWords(otherwise), offline: otherwise })
