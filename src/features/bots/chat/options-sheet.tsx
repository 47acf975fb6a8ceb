/*
 * Lets a person mute, block or report a bot. Muting and blocking are handed to the parent, which
 * also tells what is under way and what failed. Reporting is kept here and goes against the bot's
 * owner as a user, with the bot's name as what it is about.
 */
import { useState } from 'react'
import { ReportButton } from '@/features/safety/report-button'
import { useReportTargets } from '@/features/safety/use-report-targets'
import { Sheet } from '@/ui/motion-kit'
import { MenuRow } from '@/ui/theme-kit'
import type { BotChat, BotProfile } from '../records'

type Props = {
  chat: BotChat
  /**
   * While null, there is no owner to report, so both the row and the report form stay away.
   */
  profile: BotProfile | null
  visible: boolean
  /**
   * Asked for each field apart, so muting under way doesn't mark blocking as busy.
   */
  isBusy: (field: 'muted' | 'blocked') => boolean
  error: string | null
  onToggle: (field: 'muted' | 'blocked') => void
  onClose: () => void
}

/** What one can do about a bot. */
export function OptionsSheet({ chat, profile, visible, isBusy, error, onToggle, onClose }: Props) {
  // Held outside the sheet, because the form opens just as the sheet closes.
  const [isReporting, setReporting] = useState(false)
  // May still be missing; the row then waits.
  const reportable = useReportTargets()
  return (
    <>
      <Sheet visible={visible} onClose={onClose} label="Bot options" error={error}>
        <MenuRow
          icon={chat.muted ? 'notifications-outline' : 'notifications-off-outline'}
          label={chat.muted ? 'Unmute' : 'Mute'}
          busy={isBusy('muted')}
          onPress={() => onToggle('muted')}
        />
        <MenuRow
          icon="hand-left-outline"
          label={chat.blocked ? 'Unblock' : 'Block this bot'}
          busy={isBusy('blocked')}
          onPress={() => onToggle('blocked')}
        />
        {profile && reportable?.has('user') && (
          <MenuRow
            danger
            icon="flag-outline"
            label="Report this bot"
            hint={`Reports @${profile.username} and its maker`}
            onPress={() => {
              // The options close first, so the two don't lie over each other. The form is the
              // sheet's sibling and stays when it goes.
              onClose()
              setReporting(true)
            }}
          />
        )}
      </Sheet>
      {profile && (
        <ReportButton
          open={isReporting}
          targetType="user"
          targetId={profile.ownerId}
          about={`@${profile.username}`}
          label={`Report @${profile.username} and its maker`}
          onDone={() => setReporting(false)}
        />
      )}
    </>
  )
}
