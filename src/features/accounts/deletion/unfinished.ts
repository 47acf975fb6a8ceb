import { toast } from '@/ui/motion-kit'
import { settleDeletions } from './deletion-store'

/** Finishes on this phone what was cut off, and says so. */
export async function finishDeletions(userId: string): Promise<void> {
  if (await settleDeletions(userId)) toast.show({ text: 'Your account is deleted.' })
}
