import { avatar } from './avatar'
import { common } from './common'
import { done } from './done'
import { emoji } from './emoji'
import { finish } from './finish'
import { habits } from './habits'
import { kept } from './kept'
import { ladder } from './ladder'
import { launch } from './launch'
import { load } from './load'
import { login } from './login'
import { month } from './month'
import { onb } from './onb'
import { picker } from './picker'
import { plans } from './plans'
import { quick } from './quick'
import { sidebar } from './sidebar'
import { tabs } from './tabs'
import { tick } from './tick'
import { toast } from './toast'
import { widget } from './widget'

/** The English texts, one file a group. */
export const en = {
  ...tabs,
  ...common,
  ...tick,
  ...avatar,
  ...load,
  ...login,
  ...sidebar,
  ...toast,
  ...kept,
  ...done,
  ...finish,
  ...launch,
  ...emoji,
  ...picker,
  ...quick,
  ...habits,
  ...ladder,
  ...plans,
  ...onb,
  ...widget,
  ...month,
}

/** Not written yet: every text falls back to English. */
export const romanUrdu: Record<string, string> = {}
