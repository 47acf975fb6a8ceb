import type { Answer } from '@/core/data/answer'
import { failureWords, type OwnWords } from '@/core/data/failure-words'
import { warn } from '@/ui/haptics'
import { toast } from '@/ui/motion/toast'

/** A short note over the chat. */
export const say = (text: string) => toast.show({ text, ms: 1800 })

/** Whether something was done. If not, the chat says why. */
export function wasDone(answer: Answer<unknown>, failed: OwnWords): boolean {
  if (answer.state === 'ready') return true
  warn()
  say(failureWords(answer, failed))
  return false
}
