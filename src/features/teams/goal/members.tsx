import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { ReportButton } from '@/features/safety/report-button'
import { Avatar } from '@/ui/avatar'
import { tap } from '@/ui/haptics'
import { Icon } from '@/ui/icon'
import { Card } from '@/ui/notebook-kit'
import { Pressable } from '@/ui/pressable'
import { SectionLabel, Soft } from '@/ui/screen-kit'
import { MemberActions } from '../joining/member-actions'
import { canManage, ROLE_LABEL, type Team, type TeamMember } from '../team-rules'

/** Who is in a goal. Visitors aren't told. */
export function Members({ team: { vision, members, myRole }, uid }: { team: Team; uid: string }) {
  const [chosenId, setChosen] = useState<string | null>(null)
  const chosen = members.find(({ id }) => id === chosenId) ?? null
  const [reported, setReported] = useState<string>()
  if (!myRole) {
    return <Soft text="Only the people in this team goal can see who is in it." style={styles.visitor} />
  }
  return (
    <>
      <SectionLabel text="Members" right={String(members.length)} />
      <Card style={styles.card}>
        {members.map((member) => (
          <MemberRow
            key={member.id}
            member={member}
            isMe={member.id === uid}
            onChoose={member.id === uid ? undefined : () => setChosen(member.id)}
          />
        ))}
      </Card>
      <MemberActions
        visionId={vision.id}
        member={chosen}
        myRole={myRole}
        manages={!!chosen && canManage(myRole, chosen, uid)}
        onClose={() => setChosen(null)}
        onReport={setReported}
      />
      <ReportButton
        targetType="user"
        targetId={reported}
        open={reported !== undefined}
        onDone={() => setReported(undefined)}
      />
    </>
  )
}

type RowProps = { member: TeamMember; isMe: boolean; onChoose?: () => void }

function MemberRow({ member: { name, username, avatar, mark, role }, isMe, onChoose }: RowProps) {
  const look = useNotebook()
  const isOwner = role === 'owner'
  const small = face(look, 'regular', 13, { color: look.inkSoft, lineHeight: 18 })
  return (
    <View style={styles.row}>
      <Avatar url={avatar} mark={mark} name={name} size={44} />
      <View style={styles.told}>
        <View style={styles.words}>
          <View style={styles.name}>
            <Text numberOfLines={1} style={face(look, 'semibold', 15.5, { ...styles.shrinks, lineHeight: 21 })}>
              {name}
            </Text>
            {isMe && <Text style={[small, styles.whole]}>you</Text>}
          </View>
          {!!username && (
            <Text numberOfLines={1} style={small}>
              @{username}
            </Text>
          )}
        </View>
        <View style={[styles.role, { backgroundColor: isOwner ? look.amberTint : look.raised }]}>
          <Text
            style={face(look, 'semibold', 12, {
              color: isOwner ? look.amberText : look.inkSoft,
              lineHeight: 16,
            })}
          >
            {ROLE_LABEL[role]}
          </Text>
        </View>
      </View>
      {onChoose && (
        <Pressable
          role="button"
          aria-label={`Choices for ${name}`}
          hitSlop={{ top: 10, bottom: 10, left: 6, right: 10 }}
          onPress={() => {
            tap()
            onChoose()
          }}
          style={({ pressed }) => [styles.choices, pressed && styles.pressed]}
        >
          <Icon name="ellipsis-horizontal" size={19} color={look.inkSoft} />
        </Pressable>
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  visitor: { marginTop: 8, marginBottom: 14 },
  card: { gap: 14 },
  row: { flexDirection: 'row', alignItems: 'center', gap: 11 },
  // On a narrow phone the role goes below the name, which stays readable.
  told: { flex: 1, flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', columnGap: 8, rowGap: 5 },
  words: { flexGrow: 1, flexShrink: 1, flexBasis: 120 },
  name: { flexDirection: 'row', alignItems: 'baseline', gap: 6 },
  shrinks: { flexShrink: 1 },
  whole: { flexShrink: 0 },
  role: { paddingHorizontal: 9, paddingVertical: 4, borderRadius: 999 },
  choices: { width: 28, height: 28, alignItems: 'center', justifyContent: 'center', borderRadius: 9 },
  pressed: { opacity: 0.6 },
})
