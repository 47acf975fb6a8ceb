import { cutText, oneLine } from '@/core/cut-text'

/** A person's or a committee's name as it is stored. */
export const nameOf = (typed: string): string => cutText(oneLine(typed), 60).trim()
