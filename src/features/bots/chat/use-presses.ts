import { useRef, useState } from 'react'
import { failureWords } from '@/core/data/failure-words'
import { showDialog } from '@/platform/dialog'
import { warn } from '@/ui/haptics'
import { toast } from '@/ui/motion-kit'
import { BOT_REFUSALS } from '../refusals'
import { type Live, pressButton } from './talk-store'

/** So long a button waits for the bot; then it can be pressed again. */
const WAITS_MS = 5000

const NOT_PRESSED = { ...BOT_REFUSALS, otherwise: "That didn't go through. Try again." }

type Press = { messageId: string; data: string }
const isSame = (a: Press | null, b: Press) => a?.messageId === b.messageId && a.data === b.data

/** The buttons below a bot's messages: which one waits for its answer, and what the bot then says. */
export function usePresses(say: (problem: string | null) => void) {
  const [pressed, setPressed] = useState<Press | null>(null)
  const waiting = useRef<Press | null>(null)
  const wait = (press: Press | null) => {
    waiting.current = press
    setPressed(press)
  }
  return {
    isPressed: (press: Press) => isSame(pressed, press),
    async press(press: Press) {
      if (isSame(waiting.current, press)) return
      say(null)
      wait(press)
      const answer = await pressButton(press.messageId, press.data)
      const end = () => waiting.current === press && wait(null)
      if (answer.state === 'ready') return void setTimeout(end, WAITS_MS)
      warn()
      say(failureWords(answer, NOT_PRESSED))
      end()
    },
    answered({ text, isAlert, ...press }: Live['answers'][number], name: string) {
      if (isSame(waiting.current, press)) wait(null)
      if (!text) return
      if (isAlert) showDialog({ title: `${name} (bot)`, message: text })
      else toast.show({ text })
    },
  }
}

export type Presses = ReturnType<typeof usePresses>
