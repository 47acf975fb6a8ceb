import { useState } from 'react'
import type { ChatFacts } from '@/core/chat-places'
import { isMuted, muteLabel } from '@/features/circles/circle-mutes'
import { canModerate } from '@/features/circles/members/members-store'
import { MuteSheet } from '@/features/circles/members/mute-sheet'
import { ReportButton } from '@/features/safety/report-button'
import { useReportTargets } from '@/features/safety/use-report-targets'
import { Sheet } from '@/ui/motion-kit'
import { MenuRow } from '@/ui/theme-kit'
import { say } from '../told'
import { LeaveChatDialog } from './leave-chat-dialog'
import type { Pin } from './pins'
import { PinsSheet } from './pins-sheet'
import { RenameDialog } from './rename-dialog'
import { WallpaperSheet } from './wallpaper-sheet'

type Asked = {
  chat: ChatFacts
  /** Of the channel that is open. */
  pins: readonly Pin[]
  /** Until when the circle is muted; undefined while nobody knows. */
  mutedUntil: string | null | undefined
  nameOf: (userId: string | null) => string
  jumpTo: (id: string) => void
  openMembers: () => void
  /** Shows the chat's new name. */
  onRenamed: (name: string) => void
  /** Shows until when the circle is muted now. */
  onMuted: (until: string | null) => void
  /** Takes what is shown out of sight, on this phone. */
  clear: () => void
  /** Blocks the other one of two, or lets them write again. */
  toggleBlock: () => void
}

type Open = 'menu' | 'pins' | 'mute' | 'wallpaper' | 'rename' | 'leave'

/** The menu of a chat's header, with all that it opens: the chat draws the `sheets`. */
export function useChatMenu(asked: Asked) {
  const { chat, pins, mutedUntil, nameOf, jumpTo } = asked
  const [open, setOpen] = useState<Open | null>(null)
  /** Each closes itself alone: an answer may come when another one is open. */
  const close = (sheet: Open) => () => setOpen((now) => (now === sheet ? null : now))
  const inCircle = chat.chat.kind === 'circle'
  const sheets = (
    <>
      <Sheet visible={open === 'menu'} onClose={close('menu')} label="Chat">
        <Rows {...asked} open={setOpen} close={close('menu')} />
      </Sheet>
      {inCircle && (
        <PinsSheet
          pins={pins}
          nameOf={nameOf}
          canUnpin={canModerate(chat.role)}
          visible={open === 'pins'}
          onClose={close('pins')}
          onJump={jumpTo}
        />
      )}
      {inCircle && (
        <MuteSheet
          circleId={chat.chat.id}
          visible={open === 'mute'}
          onClose={close('mute')}
          mutedUntil={mutedUntil ?? null}
          onChanged={(until) => {
            asked.onMuted(until)
            say(until ? 'Circle muted' : 'Circle unmuted')
          }}
        />
      )}
      <WallpaperSheet
        uid={chat.uid}
        chatId={chat.chat.id}
        visible={open === 'wallpaper'}
        onClose={close('wallpaper')}
      />
      <RenameDialog chat={chat} visible={open === 'rename'} onClose={close('rename')} onRenamed={asked.onRenamed} />
      <LeaveChatDialog chat={chat} visible={open === 'leave'} onClose={close('leave')} />
    </>
  )
  return { openMenu: () => setOpen('menu'), openPins: () => setOpen('pins'), sheets }
}

type RowsProps = Asked & { open: (sheet: Open) => void; close: () => void }

function Rows({ chat, pins, mutedUntil, openMembers, clear, toggleBlock, open, close }: RowsProps) {
  const count = chat.members.length
  const people = `${count} ${count === 1 ? 'person' : 'people'}, who checked in, and a private chat with any of them`
  const andClose = (next: () => void) => () => {
    close()
    next()
  }
  return (
    <>
      {chat.chat.kind === 'circle' && (
        <>
          <MenuRow
            icon="people-outline"
            label="Members"
            hint={count > 0 ? people : undefined}
            onPress={andClose(openMembers)}
          />
          <MenuRow
            icon="pin-outline"
            label="Pinned messages"
            hint={pins.length > 0 ? `${pins.length} in this channel` : 'Nothing pinned in this channel yet'}
            onPress={() => open('pins')}
          />
          {mutedUntil !== undefined && (
            <MenuRow
              icon={isMuted(mutedUntil) ? 'notifications-outline' : 'notifications-off-outline'}
              label={isMuted(mutedUntil) ? 'Unmute or change' : 'Mute circle'}
              hint={muteLabel(mutedUntil) || 'Mentions still reach you'}
              onPress={() => open('mute')}
            />
          )}
        </>
      )}
      <MenuRow icon="color-palette-outline" label="Wallpaper" onPress={() => open('wallpaper')} />
      <MenuRow icon="pencil-outline" label="Rename" onPress={() => open('rename')} />
      <MenuRow
        icon="brush-outline"
        label="Clear chat"
        hint="Hides history on this device only"
        onPress={andClose(clear)}
      />
      {chat.chat.kind === 'circle' ? (
        <MenuRow
          danger
          icon="exit-outline"
          label="Leave and delete circle"
          hint="Removes it from your circles"
          onPress={() => open('leave')}
        />
      ) : (
        <MenuRow
          danger
          icon="trash-outline"
          label="Delete chat"
          hint="Removes it from your inbox"
          onPress={() => open('leave')}
        />
      )}
      {chat.chat.kind === 'dm' && chat.chat.peerId && (
        <Peer peerId={chat.chat.peerId} isBlocked={chat.chat.isBlocked} toggle={andClose(toggleBlock)} close={close} />
      )}
    </>
  )
}

type PeerProps = { peerId: string; isBlocked: boolean; toggle: () => void; close: () => void }

/** What one can do about the other one of a chat of two. */
function Peer({ peerId, isBlocked, toggle, close }: PeerProps) {
  const reportable = useReportTargets()
  return (
    <>
      {isBlocked ? (
        <MenuRow icon="ban-outline" label="Unblock" onPress={toggle} />
      ) : (
        <MenuRow danger icon="ban-outline" label="Block" onPress={toggle} />
      )}
      {reportable?.has('user') && (
        <ReportButton targetType="user" targetId={peerId} label="Report this person" onDone={close} />
      )}
    </>
  )
}
