import { avatar } from './avatar'
import { common } from './common'
import { load } from './load'
import { login } from './login'
import { sidebar } from './sidebar'
import { tabs } from './tabs'
import { tick } from './tick'

/** The English texts, one file a group. */
export const en = { ...tabs, ...common, ...tick, ...avatar, ...load, ...login, ...sidebar }

/** Not written yet: every text falls back to English. */
export const romanUrdu: Record<string, string> = {}
