import { toast } from '@/ui/motion/toast'
import { settleDeletions } from './deletion-store'

/** Leaves nothing on this phone of an account that is gone, and says so. */
export async function finishDeletions(userId: string): Promise<void> {
  if (await settleDeletions(userId)) toast.show({ text: 'Your account is deleted.' })
}
