import { StyleSheet, View } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { Icon } from '@/ui/icon'
import { Card, CardHead } from '@/ui/notebook-kit'
import { Soft } from '@/ui/screen-kit'
import type { TeamMilestone } from './notes-store'

type Props = {
  milestones: TeamMilestone[] /** How far the goal is; null while nobody knows. */
  overall: number | null
}

/** The marks on a goal's way. Once reached they stay so, whatever is added to the board later. */
export function Milestones({ milestones, overall }: Props) {
  return (
    <Card style={styles.card}>
      <CardHead title="Milestones" />
      {milestones.map(({ id, title, targetPct, hitAt }) => (
        <MilestoneRow
          key={id}
          title={title}
          pct={targetPct}
          reached={hitAt !== null || (overall !== null && overall >= targetPct)}
        />
      ))}
      {overall === null && <Soft size={13} text="Milestones tick off as tasks and plans aimed here move." />}
    </Card>
  )
}

function MilestoneRow({ title, pct, reached }: { title: string; pct: number; reached: boolean }) {
  const look = useNotebook()
  return (
    <View accessible aria-label={`${title}, ${pct}%, ${reached ? 'reached' : 'not reached yet'}`} style={styles.row}>
      <View
        style={[
          styles.box,
          reached ? { backgroundColor: look.ink, borderColor: look.ink } : { borderColor: look.lineStrong },
        ]}
      >
        {reached && <Icon name="checkmark" size={14} color={look.page} />}
      </View>
      <Text numberOfLines={2} style={face(look, reached ? 'bold' : 'regular', 15, { ...styles.title, lineHeight: 20 })}>
        {title}
      </Text>
      <Text style={face(look, 'semibold', 13.5, { color: look.inkSoft, lineHeight: 20 })}>{pct}%</Text>
    </View>
  )
}

const styles = StyleSheet.create({
  card: { gap: 11 },
  row: { flexDirection: 'row', alignItems: 'center', gap: 11 },
  box: { width: 22, height: 22, borderWidth: 1.5, borderRadius: 7, alignItems: 'center', justifyContent: 'center' },
  title: { flex: 1 },
})
