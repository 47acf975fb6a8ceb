import { StyleSheet, View } from 'react-native'
import { within } from '@/core/cut-text'
import { withValue } from '@/core/data/answer'
import { useLoad } from '@/core/data/use-load'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { toast } from '@/ui/motion-kit'
import { Card, CardHead, PrintedButton } from '@/ui/notebook-kit'
import { type Action, LinkText, RowError, Soft, useAction } from '@/ui/screen-kit'
import { LoadError } from '@/ui/states'
import { StillRows } from '@/ui/still-rows'
import {
  acceptInvite,
  declineInvite,
  inviteEndsLine,
  type JoinOutcome,
  loadMyInvites,
  type MyInvitation,
} from '../joining-store'
import { openGoal } from './goal-path'
import { JoinByCode } from './join-by-code'
import { joinError } from './join-error'

/** Invitations to team goals that wait for the person, and the way in with a code. */
export function VisionInvitations({ uid }: { uid: string }) {
  const { data, savedAt, reload, change, ...load } = useLoad(
    uid && `my-invitations:${uid}`,
    loadMyInvites,
    ['team_vision_invites', 'team_members'],
    'my-invitations',
  )
  const failed = load.failed && !savedAt
  const action = useAction({ perKey: true, form: `team invitations ${uid}` })
  if (data?.state === 'missing' || (!data && !failed)) return null

  const invitations = data?.value ?? []
  const leave = (id: string) => change((now) => withValue(now, (value) => value.filter((other) => other.id !== id)))

  const join = ({ id, visionTitle }: MyInvitation) => {
    let joined: JoinOutcome = { ok: false, reason: 'failed' }
    void action.run(
      id,
      async () => {
        joined = await acceptInvite(id)
        if (!joined.ok && joined.reason === 'gone') {
          leave(id)
          // Its row goes, and can't say why.
          toast.show({ text: joinError(joined, 'invite') })
        }
        return joined.ok || joinError(joined, 'invite')
      },
      {
        after: () => leave(id),
        open: () => joined.ok && openGoal(joined.visionId, visionTitle),
      },
    )
  }
  const decline = ({ id }: MyInvitation) =>
    void action.run(id, () => declineInvite(id), {
      failed: "Couldn't save that. Check your connection and try again.",
      after: () => leave(id),
    })

  return (
    <>
      <StillRows>
        {(invitations.length > 0 || failed) && (
          <Card key="invitations" style={styles.card}>
            <CardHead title="Invitations" />
            {failed && <LoadError compact title="Couldn't load your invitations" onRetry={reload} />}
            <StillRows ruled>
              {invitations.map((invitation) => (
                <View key={invitation.id} style={styles.row}>
                  <Invitation
                    invitation={invitation}
                    action={action}
                    onJoin={() => join(invitation)}
                    onDecline={() => decline(invitation)}
                  />
                  <RowError text={action.errorOf(invitation.id)} />
                </View>
              ))}
            </StillRows>
          </Card>
        )}
      </StillRows>
      <JoinByCode />
    </>
  )
}

type RowProps = { invitation: MyInvitation; action: Action; onJoin: () => void; onDecline: () => void }

function Invitation({ invitation, action, onJoin, onDecline }: RowProps) {
  const look = useNotebook()
  const { id, visionTitle, invitedByName, endsAt } = invitation
  const busy = action.isBusy(id)
  return (
    <>
      <View>
        <Text numberOfLines={2} style={face(look, 'bold', 16, { lineHeight: 21 })}>
          {visionTitle}
        </Text>
        <Soft text={`${within(invitedByName)} invited you to this team goal`} />
        {endsAt && <Soft size={13} text={inviteEndsLine(endsAt, 'This invite ends on')} />}
      </View>
      <View style={styles.buttons}>
        <PrintedButton
          small
          label="Join"
          spoken={`Join ${visionTitle}`}
          icon="checkmark"
          loading={busy}
          disabled={busy}
          onPress={onJoin}
        />
        <LinkText
          tone="quiet"
          label="Not now"
          spoken={`Not now, for ${visionTitle}`}
          disabled={busy}
          onPress={onDecline}
          style={styles.decline}
        />
      </View>
    </>
  )
}

const styles = StyleSheet.create({
  card: { gap: 12 },
  row: { gap: 12 },
  buttons: { flexDirection: 'row', alignItems: 'center', gap: 18 },
  decline: { alignSelf: 'center' },
})
