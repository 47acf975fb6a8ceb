import { useState } from 'react'
import { ActivityIndicator, StyleSheet, View } from 'react-native'
import { within } from '@/core/cut-text'
import { useToday } from '@/core/day/use-today'
import { inOrder } from '@/core/joins'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { hasPath } from '@/core/paths'
import { useUserId } from '@/core/session/session'
import { block } from '@/features/safety/blocks'
import { ReportButton } from '@/features/safety/report-button'
import { useReportTargets } from '@/features/safety/use-report-targets'
import { Avatar } from '@/ui/avatar'
import { select } from '@/ui/haptics'
import { Icon } from '@/ui/icon'
import { Sheet, SheetBody, toast } from '@/ui/motion-kit'
import { QuietButton, Rule } from '@/ui/notebook-kit'
import { Pressable } from '@/ui/pressable'
import { ChipRow, ErrorLine, go, SheetTitle, Soft, useAction } from '@/ui/screen-kit'
import { confirmAction, LoadError } from '@/ui/states'
import type { Circle } from '../page/circle-store'
import { type CircleLoad, useCircle } from '../page/use-circle'
import { MemberCards } from './member-cards'
import { type CircleMember, setMemberRole } from './members-store'
import { RoleBadge } from './role-badge'

type Props = {
  circleId: string
  visible: boolean
  onClose: () => void
  /** Writes to a member by name, where there is something to write in. */
  onMention?: (member: CircleMember) => void
}

/** Everybody in a circle, and what one can do with each. */
export function MemberSheet({ visible, onClose, ...rest }: Props) {
  const [reported, setReported] = useState<string>()
  return (
    <>
      <Sheet bare visible={visible} onClose={onClose}>
        <Members onClose={onClose} onReport={setReported} {...rest} />
      </Sheet>
      <ReportButton
        targetType="user"
        targetId={reported}
        open={reported !== undefined}
        onDone={() => setReported(undefined)}
      />
    </>
  )
}

type MembersProps = Omit<Props, 'visible'> & { onReport: (id: string) => void }

/** In its chat nobody has loaded the circle yet. */
function Members(props: MembersProps) {
  const look = useNotebook()
  const { data, show, failed, reload } = useCircle(props.circleId)
  if (data?.circle) return <Everybody circle={data.circle} show={show} {...props} />
  return (
    <SheetBody>
      <SheetTitle text="Members" />
      {failed ? (
        <LoadError compact title="Couldn't load the members" onRetry={reload} />
      ) : (
        <ActivityIndicator color={look.inkSoft} style={styles.waiting} />
      )}
    </SheetBody>
  )
}

type EverybodyProps = MembersProps & { circle: Circle; show: CircleLoad['show'] }

function Everybody({ circleId, circle, show, onClose, onMention, onReport }: EverybodyProps) {
  const uid = useUserId()
  const today = useToday()
  const [open, setOpen] = useState<string | null>(null)
  // Whoever is made an admin stays where they are while one looks.
  const [order] = useState(() => circle.members.map(({ id }) => id))
  const action = useAction({ form: `members of ${circleId}` })
  const reportable = useReportTargets()

  const members = inOrder(circle.members, order, ({ id }) => id)
  const ticked = new Set(circle.ticks.filter(({ date }) => date === today).map(({ userId }) => userId))
  const done = members.filter(({ id }) => ticked.has(id)).length
  const people = `${members.length} ${members.length === 1 ? 'person' : 'people'}`

  const closeFor = (next: () => void) => () => {
    onClose()
    next()
  }
  const giveRole = ({ id, role }: CircleMember) => {
    const next: 'admin' | 'member' = role === 'admin' ? 'member' : 'admin'
    const withRole = (member: CircleMember) => (member.id === id ? { ...member, role: next } : member)
    return action.run(id, () => setMemberRole(circleId, id, next), {
      after: () => show(({ members }) => ({ members: members.map(withRole) })),
    })
  }
  const askToBlock = ({ id, displayName }: CircleMember) =>
    confirmAction(
      `Block ${displayName}?`,
      "They can't message you, and you won't see each other's posts and replies. They aren't told.",
      'Block',
      () =>
        void action.run('block', () => block(uid, id), {
          after: () => toast.show({ text: `${within(displayName)} is blocked. You can unblock them in Settings.` }),
          close: onClose,
        }),
    )
  const actionsFor = (member: CircleMember) => {
    const { id, username, role } = member
    const isMe = id === uid
    return [
      !isMe && username && onMention && (
        <QuietButton key="mention" label="Mention" icon="at" onPress={closeFor(() => onMention(member))} />
      ),
      // On people's own pages, once there are some.
      !isMe && !hasPath('/u/x') && reportable?.has('user') && (
        <QuietButton key="report" label="Report" icon="flag-outline" onPress={closeFor(() => onReport(id))} />
      ),
      !isMe && !hasPath('/u/x') && (
        <QuietButton
          key="block"
          tone="danger"
          label="Block"
          icon="ban-outline"
          disabled={action.busy !== null}
          onPress={() => askToBlock(member)}
        />
      ),
      username && hasPath('/u/x') && (
        <QuietButton
          key="profile"
          label="Profile"
          icon="person-outline"
          onPress={closeFor(() => go(`/u/${username}`))}
        />
      ),
      circle.myRole === 'owner' && !isMe && role !== 'owner' && (
        <QuietButton
          key="role"
          label={role === 'admin' ? 'Remove admin' : 'Make admin'}
          icon={role === 'admin' ? 'shield-outline' : 'shield-checkmark-outline'}
          loading={action.busy === id}
          disabled={action.busy !== null}
          onPress={() => giveRole(member)}
        />
      ),
    ].filter(Boolean)
  }
  return (
    <SheetBody>
      <SheetTitle text="Members" />
      <Soft text={circle.habit ? `${people} · ${done} of ${members.length} checked in today` : people} />
      <ErrorLine text={action.error} />
      {members.map((member) => {
        const actions = actionsFor(member)
        return (
          <View key={member.id}>
            <Rule />
            <MemberLine
              member={member}
              isMe={member.id === uid}
              done={circle.habit ? ticked.has(member.id) : null}
              open={open === member.id}
              onPress={
                actions.length > 0
                  ? () => {
                      action.say(null)
                      setOpen(open === member.id ? null : member.id)
                    }
                  : undefined
              }
            />
            {open === member.id && (
              <View style={styles.actions}>
                {member.id !== uid && (
                  <MemberCards
                    uid={uid}
                    circleId={circleId}
                    memberId={member.id}
                    username={member.username}
                    name={member.displayName}
                    onLeave={onClose}
                  />
                )}
                <ChipRow style={styles.buttons}>{actions}</ChipRow>
              </View>
            )}
          </View>
        )
      })}
    </SheetBody>
  )
}

type LineProps = {
  member: CircleMember
  isMe: boolean
  /** Whether they did the circle's habit today; null where it has none. */
  done: boolean | null
  open: boolean
  /** Without it there is nothing to open. */
  onPress?: () => void
}

function MemberLine({ member, isMe, done, open, onPress }: LineProps) {
  const look = useNotebook()
  const { displayName, username, avatarUrl, avatarMark, role } = member
  return (
    <Pressable
      role={onPress && 'button'}
      aria-expanded={onPress && open}
      disabled={!onPress}
      onPress={() => {
        select()
        onPress?.()
      }}
      style={({ pressed }) => [styles.line, pressed && styles.pressed]}
    >
      <Avatar url={avatarUrl} mark={avatarMark} name={displayName} size={42} />
      <View style={styles.words}>
        <View style={styles.name}>
          <Text numberOfLines={1} style={face(look, 'bold', 15, styles.shrinks)}>
            {displayName}
          </Text>
          <RoleBadge role={role} />
          {isMe && <Soft size={13} text="you" style={styles.whole} />}
        </View>
        {!!username && <Soft size={13} text={`@${username}`} />}
      </View>
      {done !== null && (
        <View role="img" aria-label={done ? 'Done today' : 'Not done yet today'}>
          <Icon
            name={done ? 'checkmark-circle' : 'ellipse-outline'}
            size={20}
            color={done ? look.green : look.inkFaint}
          />
        </View>
      )}
      {onPress && <Icon name={open ? 'chevron-up' : 'chevron-down'} size={16} color={look.inkFaint} />}
    </Pressable>
  )
}

const styles = StyleSheet.create({
  waiting: { marginVertical: 24 },
  line: { minHeight: 44, flexDirection: 'row', alignItems: 'center', gap: 12, borderRadius: 8 },
  pressed: { opacity: 0.6 },
  words: { flex: 1 },
  name: { flexDirection: 'row', alignItems: 'center', gap: 7 },
  whole: { flexShrink: 0 },
  shrinks: { flexShrink: 1, lineHeight: 20 },
  actions: { marginLeft: 54 },
  buttons: { marginTop: 10 },
})
