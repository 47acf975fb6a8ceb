import { SheetTitle } from '@/ui/screen-kit'
import { BottomSheet, MenuRow } from '@/ui/theme-kit'
import type { Chat, Move } from './inbox-rules'
import { TOO_MANY_PINS } from './use-inbox'

type Props = { chat: Chat | null; canPin: boolean; onMove: (chat: Chat, move: Move) => void; onClose: () => void }

/** What a long press on a chat offers. */
export function MoveSheet({ chat, canPin, onMove, onClose }: Props) {
  const move = (to: Move) => () => {
    if (!chat) return
    onClose()
    onMove(chat, to)
  }
  return (
    <BottomSheet visible={chat !== null} onClose={onClose}>
      {chat && (
        <>
          <SheetTitle text={chat.title} />
          {chat.pinnedAt ? (
            <MenuRow icon="pin-outline" label="Unpin" onPress={move('unpin')} />
          ) : (
            <MenuRow icon="pin" label="Pin to top" hint={canPin ? undefined : TOO_MANY_PINS} onPress={move('pin')} />
          )}
          {chat.isArchived ? (
            <MenuRow
              icon="arrow-undo-outline"
              label="Unarchive"
              hint="Back in your chats"
              onPress={move('unarchive')}
            />
          ) : (
            <MenuRow
              icon="archive-outline"
              label="Archive"
              hint="Out of the list until a new message arrives. Nothing is deleted."
              onPress={move('archive')}
            />
          )}
        </>
      )}
    </BottomSheet>
  )
}
