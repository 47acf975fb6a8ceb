import { StyleSheet, View } from 'react-native'
import { dateWords } from '@/core/date-words'
import { face, kicker, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { Icon, type IconName } from '@/ui/icon'
import { CountUp } from '@/ui/motion-kit'
import { Card, ProgressBar } from '@/ui/notebook-kit'
import { categoryLook } from '../categories'
import { boardProgress } from '../task-rules'
import type { Team } from '../team-rules'

/** Titles longer than this are written smaller, to be read whole. */
const LONG_TITLE = 44

type Props = { team: Team; overall: number | null /** The person's plans that are aimed here. */; planCount: number }

/** What the goal is, who shares it and how far it has come. */
export function HeadCard({ team: { vision, members, myRole, tasks }, overall, planCount }: Props) {
  const look = useNotebook()
  const { done, total, pct } = boardProgress(tasks)
  const category = categoryLook(look)[vision.category]
  const people = myRole && members.length > 0 && `${members.length} ${members.length === 1 ? 'member' : 'members'}`
  const by = vision.targetDate && `by ${dateWords(vision.targetDate, 'dateAndYear')}`
  const line = [people, by].filter(Boolean).join(' · ')
  const plans = `${planCount} ${planCount === 1 ? 'plan' : 'plans'}`
  const small = face(look, 'regular', 13.5, { lineHeight: 19, color: look.inkSoft })
  const figure = face(look, 'bold', 20, { lineHeight: 25, letterSpacing: -0.4 })
  return (
    <Card>
      <View style={styles.pills}>
        <Pill icon={category.icon} color={category.color} label={category.label} />
        {vision.isPublic ? (
          <Pill icon="globe-outline" label="Public" />
        ) : (
          <Pill icon="lock-closed-outline" label="Private" />
        )}
        {vision.completedAt &&
          (vision.letGoAt ? (
            <Pill icon="leaf-outline" label="Let go" />
          ) : (
            <Pill icon="checkmark-circle" color={look.green} label="Complete" />
          ))}
      </View>
      <GoalTitle title={vision.title} />
      {!!line && <Text style={small}>{line}</Text>}
      {planCount > 0 && overall !== null && (
        <View style={styles.part}>
          <View style={styles.figures}>
            <View style={styles.fills}>
              <Text style={kicker(look)}>Overall</Text>
              <Text style={small}>{total > 0 ? `the board and ${plans}` : `across ${plans}`}</Text>
            </View>
            <CountUp value={overall} format={(value) => `${value}%`} style={figure} />
          </View>
          <ProgressBar pct={overall} height={8} />
        </View>
      )}
      {total > 0 && (
        <View style={styles.part}>
          <View style={styles.figures}>
            <Text style={[small, styles.fills]}>{`${done} of ${total} tasks done`}</Text>
            <Text style={face(look, 'semibold', 14, { lineHeight: 19 })}>{pct}%</Text>
          </View>
          <ProgressBar pct={pct} color={look.green} />
        </View>
      )}
    </Card>
  )
}

export function GoalTitle({ title }: { title: string }) {
  const look = useNotebook()
  const [size, lineHeight] = title.length > LONG_TITLE ? [18, 23] : [23, 28]
  return (
    <Text
      role="heading"
      aria-level={2}
      numberOfLines={4}
      style={face(look, 'bold', size, { ...styles.title, lineHeight, letterSpacing: -0.4 })}
    >
      {title}
    </Text>
  )
}

function Pill({ icon, color, label }: { icon: IconName; color?: string; label: string }) {
  const look = useNotebook()
  return (
    <View style={[styles.pill, { backgroundColor: look.raised }]}>
      <Icon name={icon} size={13} color={color ?? look.inkSoft} />
      <Text style={face(look, 'semibold', 12, { color: look.inkSoft, lineHeight: 16 })}>{label}</Text>
    </View>
  )
}

const styles = StyleSheet.create({
  pills: { flexDirection: 'row', flexWrap: 'wrap', gap: 7, marginBottom: 2 },
  pill: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 5,
    paddingHorizontal: 9,
    paddingVertical: 5,
    borderRadius: 999,
  },
  title: { marginTop: 8, marginBottom: 4 },
  part: { marginTop: 14, gap: 8 },
  figures: { flexDirection: 'row', alignItems: 'flex-end', gap: 12 },
  fills: { flex: 1 },
})
