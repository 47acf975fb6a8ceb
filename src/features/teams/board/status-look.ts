import type { Palette } from '@/core/look/theme'
import type { IconName } from '@/ui/icon'
import { STATUS_LABEL, type TaskStatus } from '../task-rules'

export type StatusLook = { title: string; icon: IconName; color: string; tint: string; line: string }

/** How each status is drawn. */
export function STATUS_LOOK(palette: Palette): Record<TaskStatus, StatusLook> {
  const look = (status: TaskStatus, icon: IconName, color: string) => ({
    title: STATUS_LABEL[status],
    icon,
    color,
    tint: palette.cardSunken,
    line: palette.border,
  })
  return {
    not_started: look('not_started', 'ellipse-outline', palette.inkLight),
    in_progress: look('in_progress', 'ellipsis-horizontal-circle', palette.actionSoftInk),
    done: look('done', 'checkmark-circle', palette.success),
    blocked: look('blocked', 'ban', palette.danger),
  }
}
