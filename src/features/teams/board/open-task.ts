import { opening } from '@/ui/screen/open-path'

/** What a press does that opens a task's page; nothing while there is none. */
export const openTask = (taskId: string, visionId: string): (() => void) | undefined =>
  opening(`/team/task/${taskId}?visionId=${visionId}`)
