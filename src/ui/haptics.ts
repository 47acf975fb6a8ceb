import { vibrate } from '@/platform/haptics'

/** An ordinary press. */
export const tap = () => vibrate.light()

/** A heavier moment: a long press, picking up a row, a countdown reaching zero. */
export const bump = () => vibrate.medium()

/** A save, tick or send that worked. */
export const success = () => vibrate.success()

/** A write, tick or undo that failed, and the roll-back of what was shown too early. */
export const warn = () => vibrate.warning()

/** A choice that moved: chips, steppers, pickers, toggles. */
export const select = () => vibrate.selection()
