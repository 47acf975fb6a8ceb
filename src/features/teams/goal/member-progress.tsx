import { StyleSheet, View } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { CountUp } from '@/ui/motion-kit'
import { Card, CardHead } from '@/ui/notebook-kit'
import { Soft } from '@/ui/screen-kit'
import { InitialsDot } from '../board/people'
import { type TeamTask, topLevel } from '../task-rules'
import type { TeamMember } from '../team-rules'
import { type MemberPart, partsOf } from './goal-rules'

type Props = { tasks: TeamTask[]; members: TeamMember[]; uid: string }

/** What everybody in a goal was given, and how far the person is with their own. */
export function MemberProgress({ tasks, members, uid }: Props) {
  if (members.length === 0 || topLevel(tasks).length === 0) return null
  const parts = partsOf(tasks, members)
  return (
    <Card style={styles.card}>
      <CardHead title="Everyone's part" />
      {parts.map((part) => (
        <PartRow key={part.member.id} part={part} isMe={part.member.id === uid} />
      ))}
      {parts.every(({ given }) => given === 0) && (
        <Soft size={13.5} text="Open a task to give it to someone. Each person's part shows here." />
      )}
    </Card>
  )
}

function PartRow({ part: { member, given, done }, isMe }: { part: MemberPart; isMe: boolean }) {
  const look = useNotebook()
  const open = given - done
  const small = face(look, 'medium', 13.5, { lineHeight: 19, color: look.inkSoft })
  const faint = [small, { color: look.inkFaint }]
  const spoken = () => {
    if (given === 0) return `${isMe ? 'You' : member.name}, nothing given yet`
    if (isMe) return `You, ${done} of ${given} done`
    return open > 0 ? `${member.name} is on ${open}` : `${member.name}, nothing open`
  }
  return (
    <View accessible aria-label={spoken()} style={styles.row}>
      <InitialsDot name={member.name} size={28} ring={look.lineStrong} />
      <View style={styles.told}>
        <View style={styles.person}>
          <Text
            aria-hidden={isMe}
            numberOfLines={1}
            style={face(look, 'bold', 15, { ...styles.shrinks, lineHeight: 20 })}
          >
            {member.name}
          </Text>
          {isMe && <Text style={[small, styles.whole]}>you</Text>}
        </View>
        {given === 0 ? (
          <Text style={faint}>Nothing given yet</Text>
        ) : isMe ? (
          <Text style={small}>
            <CountUp value={done} style={face(look, 'bold', 15, { lineHeight: 20 })} />
            {` of ${given} done`}
          </Text>
        ) : open > 0 ? (
          <Text style={small}>{`is on ${open}`}</Text>
        ) : (
          <Text style={faint}>Nothing open</Text>
        )}
      </View>
    </View>
  )
}

const styles = StyleSheet.create({
  card: { gap: 12 },
  row: { flexDirection: 'row', alignItems: 'center', gap: 10 },
  // Large letters put what is theirs below the name.
  told: { flex: 1, flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', columnGap: 10 },
  person: { flexGrow: 1, flexShrink: 1, flexBasis: 110, flexDirection: 'row', alignItems: 'baseline', gap: 6 },
  shrinks: { flexShrink: 1 },
  whole: { flexShrink: 0 },
})
