import { settings } from './settings'

/** Whether this build has the faith feature. Everything that belongs to it hides while it doesn't. */
export const FAITH_ENABLED: boolean = settings.faith

/** Whether plans made from a ready program bring their weekly letters. */
export const PROGRAM_LETTERS_VISIBLE: boolean = false

/** Whether the words of these letters are final. Until then each is headed as a draft. */
export const PROGRAM_LETTERS_APPROVED: boolean = false
