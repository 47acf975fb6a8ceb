/*
 * Leaves the tables of moderation out of a person's copy, each with its reason.
 */
import type { Exceptions } from './exceptions.ts'

/**
 * One reason shared by six tables.
 */
const STAFF = "The staff's"

export default {
  notCopied: {
    moderation_actions: STAFF,
    admin_access_log: STAFF,
    reported_items: STAFF,
    held_files: STAFF,
    kept_records: STAFF,
    ended_pauses: 'Of accounts that are gone',
    staff_figures: STAFF,
  },
} satisfies Exceptions
