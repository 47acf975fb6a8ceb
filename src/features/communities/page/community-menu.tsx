import { StyleSheet, View } from 'react-native'
import { useNow } from '@/core/day/use-today'
import { isMuted, muteUntil } from '@/features/circles/circle-mutes'
import { ReportButton } from '@/features/safety/report-button'
import { useReportTargets } from '@/features/safety/use-report-targets'
import { success } from '@/ui/haptics'
import { Chip } from '@/ui/notebook-kit'
import { opening } from '@/ui/screen/open-path'
import { ChipRow, ErrorLine, SectionLabel, SheetTitle, useAction, useLastPress } from '@/ui/screen-kit'
import { BottomSheet, MenuRow } from '@/ui/theme-kit'
import { type CommunityPage, leaveCommunity, updateMembership } from '../community-store'
import { told } from '../told'
import type { Membership } from '../types'

const LEVELS = [
  { key: 'all', label: 'Every post' },
  { key: 'replies', label: 'Replies to me' },
  { key: 'off', label: 'Off' },
] as const
const MUTES = [
  { label: 'Mute 8 hours', hours: 8 },
  { label: 'Mute a week', hours: 168 },
  { label: 'Mute until I turn it back on', hours: null },
]

type Part = Parameters<typeof updateMembership>[1]
const PARTS = ['notify_level', 'muted_until', 'helper'] as const

type Props = {
  page: CommunityPage
  visible: boolean
  onClose: () => void
  /** Shows what was written of the person's own membership. */
  put: (part: Partial<Membership>) => void
}

export function CommunityMenu({ page, visible, onClose, put }: Props) {
  const { community, membership, isMod } = page
  const action = useAction({ shown: visible })
  const presses = useLastPress<Part>(`membership ${community.id}`, { shown: visible, stored: (_, part) => put(part) })
  const targets = useReportTargets()
  const now = useNow()
  const pressed = PARTS.map((key) => presses.shown(key, {}))
  const member = membership && !membership.banned_at ? (Object.assign({}, membership, ...pressed) as Membership) : null
  const manage = opening(`/community/${community.slug}/manage`)
  const close = () => {
    action.say(null)
    for (const key of PARTS) presses.say(key, null)
    onClose()
  }
  /** Shown at once, and the last press on each counts. */
  const change = async (key: keyof Part, part: Part) => {
    const before = { [key]: membership?.[key] }
    action.say(null)
    put(part)
    const stored = await presses.press(key, before, part, (next) =>
      told(updateMembership(community.id, next), 'Could not change that. Check your connection and try again.'),
    )
    if (stored === undefined) return
    put(stored)
    if (stored !== before) success()
  }
  const leave = () =>
    void action.run(
      'leave',
      () => told(leaveCommunity(community.id), 'Could not leave right now. Check your connection and try again.'),
      { close },
    )

  return (
    <BottomSheet visible={visible} onClose={close}>
      <SheetTitle text={community.name} />
      {member && (
        <View style={styles.notices}>
          <SectionLabel text="Notifications" />
          <ChipRow>
            {LEVELS.map(({ key, label }) => (
              <Chip
                key={key}
                label={label}
                selected={member.notify_level === key}
                onPress={() => void change('notify_level', { notify_level: key })}
              />
            ))}
          </ChipRow>
          <ChipRow>
            {isMuted(member.muted_until, new Date(now)) ? (
              <Chip
                icon="notifications-outline"
                label="Unmute"
                onPress={() => void change('muted_until', { muted_until: null })}
              />
            ) : (
              MUTES.map(({ label, hours }, at) => (
                <Chip
                  key={label}
                  icon={at === 0 ? 'notifications-off-outline' : undefined}
                  label={label}
                  onPress={() => void change('muted_until', { muted_until: muteUntil(hours) })}
                />
              ))
            )}
          </ChipRow>
        </View>
      )}
      {member && community.kind === 'support' && (
        <MenuRow
          icon={member.helper ? 'hand-left' : 'hand-left-outline'}
          label={member.helper ? 'Stop offering to help' : 'Offer to help'}
          hint="At most one gentle note a day when someone is waiting for a reply"
          onPress={() => void change('helper', { helper: !member.helper })}
        />
      )}
      {isMod && manage && (
        <MenuRow
          icon="shield-checkmark-outline"
          label="Moderate"
          hint="Held posts, settings and the log"
          onPress={() => {
            close()
            manage()
          }}
        />
      )}
      {targets?.has('community') && (
        <ReportButton targetType="community" targetId={community.id} label="Report this community" onDone={close} />
      )}
      {member && member.role !== 'owner' && (
        <MenuRow danger icon="exit-outline" label="Leave" busy={action.busy !== null} onPress={leave} />
      )}
      <ErrorLine text={action.error ?? PARTS.map((key) => presses.errorOf(key)).find(Boolean)} />
    </BottomSheet>
  )
}

const styles = StyleSheet.create({ notices: { gap: 10, marginBottom: 8 } })
