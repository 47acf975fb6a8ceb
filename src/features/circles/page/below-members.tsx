import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { useToday } from '@/core/day/use-today'
import { useNotebook } from '@/core/look/notebook'
import { hasPath } from '@/core/paths'
import { useUserId } from '@/core/session/session'
import { ReportButton } from '@/features/safety/report-button'
import { useReportTargets } from '@/features/safety/use-report-targets'
import { Card, QuietButton } from '@/ui/notebook-kit'
import { MenuRow } from '@/ui/theme-kit'
import { awayWords, currentAway } from '../away/away-rules'
import { AwaySheet } from '../away/away-sheet'
import { isMuted, muteLabel } from '../circle-mutes'
import { CLOSE_MAX, SIZE_LINES, sizeTitle } from '../circle-size'
import { HostRows } from '../host/host-rows'
import { SUPPORT_STAYS_PRIVATE, VISIBILITY_LINES, VISIBILITY_TITLES } from '../joining/visibility-store'
import { canModerate } from '../members/members-store'
import { MuteSheet } from '../members/mute-sheet'
import type { Circle } from './circle-store'
import { DiarySwitch } from './diary-switch'
import { LeaveDialog } from './leave-dialog'
import { SizeSheet } from './size-sheet'
import type { CircleLoad } from './use-circle'
import { VisibilitySheet } from './visibility-sheet'

type Props = { circle: Circle } & Pick<CircleLoad, 'show' | 'reload'>
type Opened = 'size' | 'visibility' | 'away' | 'mute' | 'leave'

/** How the circle is set, for all or for oneself, and the ways out of it. */
export function BelowMembers({ circle, show, reload }: Props) {
  const uid = useUserId()
  const today = useToday()
  const [opened, setOpened] = useState<Opened | null>(null)
  /** Another one may be open by the time at which its save is done. */
  const closes = (one: Opened) => () => setOpened((now) => (now === one ? null : now))
  const reportable = useReportTargets()

  const { id, kind, memberCount, mutedUntil, size, visibility } = circle
  const isOwner = circle.myRole === 'owner'
  const away = currentAway(circle.away, uid, today)
  const muted = isMuted(mutedUntil)
  const isFull = size?.mode === 'close' && memberCount >= CLOSE_MAX

  const staysPrivate = kind === 'support' && visibility === 'private'

  const askToLeave = () => {
    setOpened('leave')
    // Who takes over may have joined since the page was opened.
    if (isOwner) void reload()
  }

  return (
    <View style={styles.below}>
      <Card style={styles.card}>
        {isOwner && size && (
          <>
            <MenuRow
              icon="people-outline"
              label={`Circle size: ${sizeTitle(size)}`}
              hint={isFull ? `Full at ${CLOSE_MAX}. Make it a Group to let more people in.` : SIZE_LINES[size.mode]}
              onPress={() => setOpened('size')}
            />
            <Line />
          </>
        )}
        {isOwner && visibility && (
          <>
            <MenuRow
              icon={visibility === 'private' ? 'lock-closed-outline' : 'enter-outline'}
              label={`Who can join: ${VISIBILITY_TITLES[visibility]}`}
              hint={staysPrivate ? SUPPORT_STAYS_PRIVATE : VISIBILITY_LINES[visibility]}
              onPress={staysPrivate ? undefined : () => setOpened('visibility')}
            />
            <Line />
          </>
        )}
        {canModerate(circle.myRole) && <HostRows circleId={id} hasHabit={circle.habit !== null} />}
        <MenuRow
          icon="pause-outline"
          label={away ? `You're ${awayWords(away, today).replace(/^A/, 'a')}` : "I'm away"}
          hint={away ? "Tap to change it, or to say you're back" : 'Take a break and keep your place'}
          onPress={() => setOpened('away')}
        />
        {hasPath('/chat/x') && (
          <>
            <Line />
            <MenuRow
              icon={muted ? 'notifications-off-outline' : 'notifications-outline'}
              label={muteLabel(mutedUntil) || 'Mute this circle'}
              hint={muted ? 'Tap to unmute or change' : 'Mentions still reach you'}
              onPress={() => setOpened('mute')}
            />
          </>
        )}
      </Card>
      {hasPath('/entry/x') && <DiarySwitch circle={circle} />}
      <QuietButton tone="danger" label="Leave circle" icon="exit-outline" onPress={askToLeave} />
      {!isOwner && reportable?.has('circle') && (
        <View style={styles.report}>
          <ReportButton targetType="circle" targetId={id} label="Report this circle" />
        </View>
      )}
      {size && (
        <SizeSheet
          circleId={id}
          size={size}
          memberCount={memberCount}
          visible={opened === 'size'}
          onClose={closes('size')}
          onSaved={(held) => show({ size: held })}
        />
      )}
      {visibility && (
        <VisibilitySheet
          circleId={id}
          visibility={visibility}
          visible={opened === 'visibility'}
          onClose={closes('visibility')}
          onSaved={(held) => show({ visibility: held })}
        />
      )}
      <AwaySheet circleId={id} visible={opened === 'away'} onClose={closes('away')} />
      <MuteSheet
        circleId={id}
        mutedUntil={mutedUntil}
        visible={opened === 'mute'}
        onClose={closes('mute')}
        onChanged={(until) => show({ mutedUntil: until })}
      />
      <LeaveDialog
        circleId={id}
        heir={circle.heir}
        visible={opened === 'leave'}
        onClose={closes('leave')}
        onAway={away ? undefined : () => setOpened('away')}
      />
    </View>
  )
}

const Line = () => <View style={{ height: 1, backgroundColor: useNotebook().line }} />

const styles = StyleSheet.create({
  below: { marginTop: 14 },
  card: { paddingVertical: 4 },
  report: { alignSelf: 'center', marginTop: 6 },
})
