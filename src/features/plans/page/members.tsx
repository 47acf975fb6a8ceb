import { StyleSheet, View } from 'react-native'
import { within } from '@/core/cut-text'
import { capitals, face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { Avatar } from '@/ui/avatar'
import { Card } from '@/ui/notebook-kit'
import { SectionLabel, Soft } from '@/ui/screen-kit'
import type { PlanMember } from './page-store'

/** Who is in the plan. */
export function Members({ members, uid, isShared }: { members: PlanMember[]; uid: string; isShared: boolean }) {
  const look = useNotebook()
  return (
    <>
      <SectionLabel text="Members" right={String(members.length)} />
      <Card style={styles.card}>
        {members.map(({ id, name, role, avatarUrl, mark }) => (
          <View key={id} style={styles.row}>
            <Avatar url={avatarUrl} mark={mark} name={name} size={40} />
            <Text numberOfLines={2} style={face(look, 'semibold', 15, { ...styles.name, lineHeight: 20 })}>
              {within(name)}
              {id === uid && ' (you)'}
            </Text>
            <Text style={face(look, 'semibold', 10.5, { ...styles.role, color: look.inkSoft, borderColor: look.line })}>
              {role.replace('_', ' ')}
            </Text>
          </View>
        ))}
        {!isShared && <Soft size={13.5} text="Solo plan, just you in it for now." />}
      </Card>
    </>
  )
}

const styles = StyleSheet.create({
  card: { gap: 12 },
  row: { flexDirection: 'row', alignItems: 'center', gap: 12 },
  name: { flex: 1 },
  role: {
    lineHeight: 15,
    letterSpacing: 0.8,
    textTransform: capitals,
    paddingHorizontal: 8,
    paddingVertical: 3,
    borderWidth: 1,
    borderRadius: 9,
  },
})
