import { StyleSheet, View } from 'react-native'
import { face, kicker, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { asPlanType, PLAN_TYPE_LOOK, planTypeAccent } from '@/features/plan-rows/plan-looks'
import { Icon } from '@/ui/icon'
import { CountUp } from '@/ui/motion-kit'
import { Card, Chip, ProgressBar } from '@/ui/notebook-kit'
import { opening } from '@/ui/screen/open-path'
import { StatusChip } from '../plan-chips'
import { progressLine, standing } from './page-rules'
import type { ShownPage } from './use-plan-page'

/** Titles longer than this are written smaller, to be read whole. */
const LONG_TITLE = 44

/** What the plan is, where it stands and how far it has come. */
export function HeadCard({ state }: { state: ShownPage }) {
  const look = useNotebook()
  const { page, status, today, progress } = state
  const { plan, goalTitle } = page
  const type = asPlanType(plan.type)
  const accent = planTypeAccent(type, look.isNight)
  const { line, foot } = standing(plan, status, today)
  const pct = progress?.pct ?? 0
  const small = face(look, 'regular', 13.5, { lineHeight: 19, color: look.inkSoft })
  const [size, lineHeight] = plan.title.length > LONG_TITLE ? [18, 23] : [23, 28]
  return (
    <Card>
      <View style={styles.row}>
        <Icon name={PLAN_TYPE_LOOK[type].icon} size={15} color={accent} />
        <Text style={[kicker(look), { color: accent }]}>{PLAN_TYPE_LOOK[type].label}</Text>
      </View>
      <Text
        role="heading"
        aria-level={2}
        numberOfLines={size === 18 ? 4 : 2}
        style={face(look, 'bold', size, { ...styles.title, lineHeight, letterSpacing: -0.4 })}
      >
        {plan.title}
      </Text>
      <View style={[styles.row, styles.wraps]}>
        <StatusChip status={status} />
        <Text style={small}>{line}</Text>
      </View>
      {goalTitle && (
        <View style={styles.goal}>
          <Chip
            small
            oneLine
            icon="flag-outline"
            label={`Toward ${goalTitle}`}
            onPress={opening(`/team/${plan.visionId}?title=${encodeURIComponent(goalTitle)}`)}
          />
        </View>
      )}
      <View style={styles.figures}>
        <Text style={[small, styles.fills]}>{progress && progressLine(progress)}</Text>
        <CountUp
          value={pct}
          format={(value) => `${value}%`}
          style={face(look, 'bold', 20, { lineHeight: 25, letterSpacing: -0.4 })}
        />
      </View>
      <ProgressBar pct={pct} height={8} />
      {foot && <Text style={[small, styles.foot]}>{foot}</Text>}
    </Card>
  )
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: 7 },
  wraps: { flexWrap: 'wrap' },
  title: { marginTop: 6, marginBottom: 10 },
  goal: { flexDirection: 'row', marginTop: 10 },
  figures: { flexDirection: 'row', alignItems: 'flex-end', gap: 12, marginTop: 14, marginBottom: 8 },
  fills: { flex: 1 },
  foot: { marginTop: 8 },
})
