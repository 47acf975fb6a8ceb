import { common } from './common'
import { tabs } from './tabs'

/** The English texts, one file a group. */
export const en = { ...tabs, ...common }

/** Not written yet: every text falls back to English. */
export const romanUrdu: Record<string, string> = {}
