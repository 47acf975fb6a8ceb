import { within } from '@/core/cut-text'
import { failureWords } from '@/core/data/failure-words'
import { uuidv4 } from '@/core/ids'
import { showDialog } from '@/platform/dialog'
import { warn } from '@/ui/haptics'
import { toast } from '@/ui/motion-kit'
import { useLeftNote } from '@/ui/screen-kit'
import { BOT_REFUSALS } from '../refusals'
import type { AtWork } from './at-work'
import { type Live, type Press, pressButton } from './talk-store'

/** So long a button waits for the bot; then it can be pressed again. */
const WAITS_MS = 5000
/** Whoever presses again so soon after it seemed to fail means the same press. */
const AGAIN_MS = 30_000

const NOT_PRESSED = { ...BOT_REFUSALS, otherwise: "That didn't go through. Try again." }

type Place = Pick<Press, 'messageId' | 'data'>
const isSame = (a: Place | null, b: Place) => a?.messageId === b.messageId && a.data === b.data

/** The buttons below a bot's messages: which one waits for its answer, and what the bot then says. */
export function usePresses({ work, now }: AtWork, say: (problem: string | null) => void) {
  const noteIfLeft = useLeftNote()
  return {
    isPressed: (place: Place) => isSame(now.pressed, place),
    async press(place: Place) {
      const { pressed, lastPress: last } = work.state()
      if (isSame(pressed, place)) return
      say(null)
      const isAgain = last && isSame(last, place) && Date.now() - last.at < AGAIN_MS
      const press = isAgain ? last : { ...place, id: uuidv4(), at: Date.now() }
      work.put({ pressed: place, lastPress: press })
      const answer = await work.during(() => pressButton(press))
      const end = () => work.state().pressed === place && work.put({ pressed: null })
      if (answer.state === 'ready') {
        if (work.state().lastPress === press) work.put({ lastPress: null })
        return void setTimeout(end, WAITS_MS)
      }
      warn()
      const text = failureWords(answer, NOT_PRESSED)
      say(text)
      noteIfLeft(text)
      end()
    },
    answered({ text, isAlert, ...place }: Live['answers'][number], name: string) {
      const { pressed, lastPress } = work.state()
      if (isSame(pressed, place)) work.put({ pressed: null })
      if (isSame(lastPress, place)) {
        work.put({ lastPress: null })
        say(null)
      }
      if (!text) return
      if (isAlert) showDialog({ title: `${within(name)} (bot)`, message: text })
      else toast.show({ text: within(text) })
    },
  }
}

export type Presses = ReturnType<typeof usePresses>
