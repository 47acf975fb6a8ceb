import { StyleSheet, View } from 'react-native'
import { kicker, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { Gliding, rise } from '@/ui/motion-kit'
import { InitialsDot } from '../board/people'
import type { TeamMember } from '../team-rules'
import { presentOf } from './goal-rules'

type Props = { members: TeamMember[] /** Their ids. */; here: readonly string[]; uid: string }

/** Who of a small team did something for the goal today. */
export function HereToday({ members, here, uid }: Props) {
  const look = useNotebook()
  const present = presentOf(members, here)
  if (present.length === 0) return null
  const said = present.map(({ id, name }) => (id === uid ? 'you' : name)).join(', ')
  return (
    <Gliding entering={rise(0)} accessible role="img" aria-label={`Here today: ${said}`} style={styles.row}>
      <Text style={kicker(look)}>Here today</Text>
      <View style={styles.people}>
        {present.map(({ id, name }, place) => (
          <View key={id} style={place > 0 && styles.over}>
            <InitialsDot name={id === uid ? 'You' : name} size={26} ring={look.page} />
          </View>
        ))}
      </View>
    </Gliding>
  )
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: 10, marginBottom: 12 },
  people: { flexDirection: 'row' },
  over: { marginLeft: -6 },
})
