import { useState } from 'react'
import { ActivityIndicator, StyleSheet } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { hasPath } from '@/core/paths'
import { useReportTargets } from '@/features/safety/use-report-targets'
import { ButtonRow } from '@/ui/foot'
import { warn } from '@/ui/haptics'
import { Sheet, SheetBody } from '@/ui/motion-kit'
import { QuietButton } from '@/ui/notebook-kit'
import { go, useAction } from '@/ui/screen-kit'
import { MenuRow } from '@/ui/theme-kit'
import type { TeamMember, TeamRole } from '../team-rules'
import { removeMember, setMemberRole } from '../team-store'

type Props = {
  visionId: string
  /** Null: the sheet is closed. */
  member: TeamMember | null
  myRole: TeamRole | null
  /** Whether the person may give them a role, or take them out. */
  manages: boolean
  onClose: () => void
  onReport: (id: string) => void
}

/** What one can do with another member. */
export const MemberActions = ({ member, onClose, ...rest }: Props) => (
  <Sheet bare visible={member !== null} onClose={onClose}>
    {member && <Choices key={member.id} {...rest} member={member} onClose={onClose} />}
  </Sheet>
)

const FAILED = { failed: "Couldn't save that. Check your connection and try again." }

function Choices({ visionId, member, myRole, manages, onClose, onReport }: Props & { member: TeamMember }) {
  const look = useNotebook()
  const action = useAction({ form: `team member ${visionId} ${member.id}`, close: onClose })
  const [leaving, setLeaving] = useState(false)
  const reportable = useReportTargets()
  const busy = action.busy !== null

  const give = (role: 'co_lead' | 'member') => () =>
    void action.run(role, () => setMemberRole(visionId, member.id, role), { ...FAILED, close: onClose })
  const takeOut = () => void action.run('out', () => removeMember(visionId, member.id), { ...FAILED, close: onClose })
  const ask = () => {
    warn()
    action.say(null)
    setLeaving(true)
  }

  const name = (
    <Text role="heading" aria-level={2} numberOfLines={1} style={face(look, 'bold', 19, { lineHeight: 25 })}>
      {member.name}
    </Text>
  )
  if (leaving) {
    return (
      <SheetBody
        error={action.error}
        foot={
          <ButtonRow>
            <QuietButton label="Cancel" disabled={busy} onPress={() => setLeaving(false)} />
            <QuietButton tone="danger" label={busy ? 'Taking out…' : 'Take out'} disabled={busy} onPress={takeOut} />
          </ButtonRow>
        }
      >
        {name}
        <Text style={face(look, 'regular', 15, { ...styles.question, color: look.inkSoft })}>
          {`Take ${member.name} out of this team goal? Their tasks stay on the board, and they can be invited again later.`}
        </Text>
      </SheetBody>
    )
  }
  const isOwner = manages && myRole === 'owner'
  const closeFor = (next: () => void) => () => {
    onClose()
    next()
  }
  return (
    <SheetBody error={action.error}>
      {name}
      {isOwner && member.role === 'member' && (
        <MenuRow icon="ribbon-outline" label="Make co-lead" onPress={busy ? undefined : give('co_lead')} />
      )}
      {isOwner && member.role === 'co_lead' && (
        <MenuRow icon="person-outline" label="Make a member again" onPress={busy ? undefined : give('member')} />
      )}
      {!!member.username && hasPath('/u/x') && (
        <MenuRow icon="person-outline" label="Profile" onPress={closeFor(() => go(`/u/${member.username}`))} />
      )}
      {reportable?.has('user') && (
        <MenuRow danger icon="flag-outline" label="Report" onPress={closeFor(() => onReport(member.id))} />
      )}
      {manages && (
        <MenuRow
          danger
          icon="person-remove-outline"
          label="Take out of this team goal"
          onPress={busy ? undefined : ask}
        />
      )}
      {busy && <ActivityIndicator size="small" color={look.inkSoft} />}
    </SheetBody>
  )
}

const styles = StyleSheet.create({ question: { marginTop: 8, lineHeight: 21 } })
