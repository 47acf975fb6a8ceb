import type { NotebookLook } from '@/core/look/notebook'
import type { IconName } from '@/ui/icon'
import { STATUS_LABEL, type TaskStatus } from '../task-rules'

export type StatusLook = { title: string; icon: IconName; color: string; tint: string; line: string }

/** How each status is drawn. */
export function STATUS_LOOK(look: NotebookLook): Record<TaskStatus, StatusLook> {
  const as = (status: TaskStatus, icon: IconName, color: string) => ({
    title: STATUS_LABEL[status],
    icon,
    color,
    tint: look.raised,
    line: look.line,
  })
  return {
    not_started: as('not_started', 'ellipse-outline', look.inkFaint),
    in_progress: as('in_progress', 'ellipsis-horizontal-circle', look.amberText),
    done: as('done', 'checkmark-circle', look.green),
    blocked: as('blocked', 'ban', look.danger),
  }
}
