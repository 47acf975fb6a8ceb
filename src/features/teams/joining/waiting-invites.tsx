import { ActivityIndicator, StyleSheet, View } from 'react-native'
import { within } from '@/core/cut-text'
import { face, kicker, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { Icon } from '@/ui/icon'
import { LinkText, RowError, Soft, useAction } from '@/ui/screen-kit'
import { StillRows } from '@/ui/still-rows'
import { cancelInvite, inviteEndsLine, type SentInvite } from '../joining-store'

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
  onTakenBack: (id: string) => void
}

/** Who was invited and hasn't answered. */
export function WaitingInvites({ invites, onTakenBack }: Props) {
  const look = useNotebook()
  const action = useAction({ perKey: true })
  const takeBack = ({ id }: SentInvite) =>
    void action.run(id, () => cancelInvite(id), {
      failed: "Couldn't take that invite back. Check your connection and try again.",
      after: () => onTakenBack(id),
    })
  return (
    <StillRows>
      {invites.length > 0 && (
        <View key="waiting" style={styles.list}>
          <Text role="heading" aria-level={3} style={kicker(look)}>
            Waiting for an answer
          </Text>
          <StillRows>
            {invites.map((invite) => (
              <View key={invite.userId}>
                <View style={styles.row}>
                  <Icon name="time-outline" size={18} color={look.inkSoft} />
                  <View style={styles.words}>
                    <Text numberOfLines={2} style={face(look, 'semibold', 14.5, { lineHeight: 20 })}>
                      {within(invite.name)}
                      {!!invite.username && (
                        <Text
                          style={face(look, 'regular', 13, { color: look.inkSoft })}
                        >{`  @${invite.username}`}</Text>
                      )}
                    </Text>
                    {invite.endsAt && <Soft size={13} text={inviteEndsLine(invite.endsAt)} />}
                  </View>
                  {action.isBusy(invite.id) ? (
                    <ActivityIndicator size="small" color={look.inkSoft} />
                  ) : (
                    !invite.id.startsWith(JUST_SENT) && (
                      <LinkText
                        label="Take back"
                        spoken={`Take back the invite to ${invite.name}`}
                        onPress={() => takeBack(invite)}
                        style={styles.back}
                      />
                    )
                  )}
                </View>
                <RowError text={action.errorOf(invite.id)} />
              </View>
            ))}
          </StillRows>
        </View>
      )}
    </StillRows>
  )
}

const styles = StyleSheet.create({
  list: { gap: 6 },
  row: { flexDirection: 'row', alignItems: 'center', gap: 10, minHeight: 44 },
  words: { flex: 1 },
  back: { alignSelf: 'center' },
})
