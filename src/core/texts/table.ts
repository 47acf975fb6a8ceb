import { avatar } from './avatar'
import { common } from './common'
import { load } from './load'
import { tabs } from './tabs'
import { tick } from './tick'

/** The English texts, one file a group. */
export const en = { ...tabs, ...common, ...tick, ...avatar, ...load }

/** Not written yet: every text falls back to English. */
export const romanUrdu: Record<string, string> = {}
