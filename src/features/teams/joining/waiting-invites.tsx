import { ActivityIndicator, StyleSheet, View } from 'react-native'
import { face, kicker, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { Icon } from '@/ui/icon'
import { Gliding } from '@/ui/motion-kit'
import { LinkText, Soft } from '@/ui/screen-kit'
import { inviteEndsLine, type SentInvite } from '../joining-store'

/** An invitation that was sent a moment ago: the server has it, the phone doesn't know its id yet. */
const JUST_SENT = 'local:'

/** The list with somebody who was invited just now. */
export const withInvited = (
  invites: readonly SentInvite[],
  person: Omit<SentInvite, 'id' | 'createdAt' | 'endsAt'>,
) => [
  { ...person, id: JUST_SENT + person.userId, createdAt: new Date().toISOString(), endsAt: null },
  ...invites.filter(({ userId }) => userId !== person.userId),
]

type Props = {
  invites: readonly SentInvite[]
  /** The key of what is being written: an invitation's id while it is taken back. */
  busy: string | null
  onTakeBack: (invite: SentInvite) => void
}

/** Who was invited and hasn't answered. */
export function WaitingInvites({ invites, busy, onTakeBack }: Props) {
  const look = useNotebook()
  if (invites.length === 0) return null
  return (
    <View style={styles.list}>
      <Text role="heading" aria-level={3} style={kicker(look)}>
        Waiting for an answer
      </Text>
      {invites.map((invite) => (
        <Gliding key={invite.userId} style={styles.row}>
          <Icon name="time-outline" size={18} color={look.inkSoft} />
          <View style={styles.words}>
            <Text numberOfLines={2} style={face(look, 'semibold', 14.5, { lineHeight: 20 })}>
              {invite.name}
              {!!invite.username && (
                <Text style={face(look, 'regular', 13, { color: look.inkSoft })}>{`  @${invite.username}`}</Text>
              )}
            </Text>
            {invite.endsAt && <Soft size={13} text={inviteEndsLine(invite.endsAt)} />}
          </View>
          {busy === invite.id ? (
            <ActivityIndicator size="small" color={look.inkSoft} />
          ) : (
            !invite.id.startsWith(JUST_SENT) && (
              <LinkText
                label="Take back"
                spoken={`Take back the invite to ${invite.name}`}
                disabled={busy !== null}
                onPress={() => onTakeBack(invite)}
                style={styles.back}
              />
            )
          )}
        </Gliding>
      ))}
    </View>
  )
}

const styles = StyleSheet.create({
  list: { gap: 6 },
  row: { flexDirection: 'row', alignItems: 'center', gap: 10, minHeight: 44 },
  words: { flex: 1 },
  back: { alignSelf: 'center' },
})
