/*
 * Offers what `choicesFor` allows for the held message and carries out the pick. Replying and
 * changing are handed to the parent, while sharing happens here. The sheet is open exactly while
 * there is a message.
 */
import { useNow } from '@/core/day/use-today'
import { shareText } from '@/platform/share'
import type { IconName } from '@/ui/icon'
import { Sheet } from '@/ui/motion-kit'
import { MenuRow } from '@/ui/theme-kit'
import type { BotMessage } from '../records'
import { type Choice, choicesFor } from './talk-rules'

/**
 * Typed by `Choice`, so a new choice won't compile without its row.
 */
const ROWS: Record<Choice, { icon: IconName; label: string; hint?: string }> = {
  reply: { icon: 'arrow-undo-outline', label: 'Reply' },
  change: { icon: 'create-outline', label: 'Change it', hint: 'Within 48 hours of sending' },
  share: { icon: 'share-outline', label: 'Share the words' },
}

type Props = {
  message: BotMessage | null
  isBlocked: boolean
  onReply: (message: BotMessage) => void
  onChange: (message: BotMessage) => void
  onClose: () => void
}

/** What one can do with a message. */
export function MessageSheet({ message, isBlocked, onReply, onChange, onClose }: Props) {
  // The choices depend on the time, as a message can be changed only for so long.
  const now = useNow()
  // Takes the message as an argument, since closing may clear the prop. A share that fails is
  // passed over silently.
  const choose = (held: BotMessage, choice: Choice) => {
    onClose()
    if (choice === 'reply') onReply(held)
    else if (choice === 'change') onChange(held)
    else void shareText(held.body).catch(() => {})
  }
  return (
    <Sheet visible={message !== null} onClose={onClose} label="Message">
      {message &&
        choicesFor(message, isBlocked, now).map((choice) => (
          <MenuRow key={choice} {...ROWS[choice]} onPress={() => choose(message, choice)} />
        ))}
    </Sheet>
  )
}
