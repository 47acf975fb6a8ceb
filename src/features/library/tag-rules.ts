import { cutText, oneLine } from '@/core/cut-text'
import { TAG_LENGTH } from './item-rules'

/** A typed label or heads-up as it is stored, or null without words. */
export const cleanTag = (text: string, length = TAG_LENGTH): string | null => cutText(oneLine(text), length) || null

const isSameTag = (a: string, b: string) => a.toLowerCase() === b.toLowerCase()

export const hasTag = (list: readonly string[], tag: string): boolean => list.some((other) => isSameTag(other, tag))

/** The list with one more, unless it is there already, in any case, or the list is full. */
export const withTag = (list: readonly string[], tag: string, most: number): string[] =>
  list.length >= most || hasTag(list, tag) ? [...list] : [...list, tag]

export const withoutTag = (list: readonly string[], tag: string): string[] =>
  list.filter((other) => !isSameTag(other, tag))
