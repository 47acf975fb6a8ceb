import { useRef, useState } from 'react'
import { failureWords } from '@/core/data/failure-words'
import { uuidv4 } from '@/core/ids'
import { showDialog } from '@/platform/dialog'
import { warn } from '@/ui/haptics'
import { toast } from '@/ui/motion-kit'
import { BOT_REFUSALS } from '../refusals'
import { type Live, type Press, pressButton } from './talk-store'

/** So long a button waits for the bot; then it can be pressed again. */
const WAITS_MS = 5000
/** Whoever presses again so soon after it seemed to fail means the same press. */
const AGAIN_MS = 30_000

const NOT_PRESSED = { ...BOT_REFUSALS, otherwise: "That didn't go through. Try again." }

type Place = Pick<Press, 'messageId' | 'data'>
const isSame = (a: Place | null, b: Place) => a?.messageId === b.messageId && a.data === b.data

/** The buttons below a bot's messages: which one waits for its answer, and what the bot then says. */
export function usePresses(say: (problem: string | null) => void) {
  const [pressed, setPressed] = useState<Place | null>(null)
  const waiting = useRef<Place | null>(null)
  /** The last press that may have arrived: made again, it is the same one, until the bot has answered it. */
  const unsure = useRef<(Press & { at: number }) | null>(null)
  const wait = (place: Place | null) => {
    waiting.current = place
    setPressed(place)
  }
  return {
    isPressed: (place: Place) => isSame(pressed, place),
    async press(place: Place) {
      if (isSame(waiting.current, place)) return
      say(null)
      wait(place)
      const last = unsure.current
      const isAgain = last && isSame(last, place) && Date.now() - last.at < AGAIN_MS
      const press = isAgain ? last : { ...place, id: uuidv4(), at: Date.now() }
      unsure.current = press
      const answer = await pressButton(press)
      const end = () => waiting.current === place && wait(null)
      if (answer.state === 'ready') {
        if (unsure.current === press) unsure.current = null
        return void setTimeout(end, WAITS_MS)
      }
      warn()
      say(failureWords(answer, NOT_PRESSED))
      end()
    },
    answered({ text, isAlert, ...place }: Live['answers'][number], name: string) {
      if (isSame(waiting.current, place)) wait(null)
      if (isSame(unsure.current, place)) {
        unsure.current = null
        say(null)
      }
      if (!text) return
      if (isAlert) showDialog({ title: `${name} (bot)`, message: text })
      else toast.show({ text })
    },
  }
}

export type Presses = ReturnType<typeof usePresses>
