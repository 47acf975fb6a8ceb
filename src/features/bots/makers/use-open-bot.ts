import { go, useAction } from '@/ui/screen-kit'
import { BOT_REFUSALS } from '../refusals'
import { openBotChat } from './makers-store'

/** What was pressed last, in whichever card: the answer about another one that comes late opens nothing. */
let wanted = ''

/** Opens the chat with a bot, by its name: one at a time, and `busy` is the name. */
export function useOpenBot() {
  const { run, busy, error, say } = useAction()
  const open = (username: string, after?: () => void) => {
    if (busy) return
    wanted = username
    let chat = ''
    void run(
      username,
      async () => {
        const opened = await openBotChat(username)
        if (opened.state === 'ready') chat = opened.value
        return opened
      },
      {
        failed: { ...BOT_REFUSALS, otherwise: "Couldn't open that chat. Try again." },
        after,
        open: () => wanted === username && go(`/bot/${chat}`),
      },
    )
  }
  return { open, busy, error, say }
}
