import { StyleSheet, View } from 'react-native'
import { capitals, face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { OUTCOME_LOOK, PLAN_OUTCOMES, PLAN_STATUS_LABEL } from '@/features/plan-rows/plan-looks'
import type { PlanStatus } from '@/features/plan-rows/status-rules'
import { Icon } from '@/ui/icon'

/** Where a plan stands. */
export function StatusChip({ status }: { status: PlanStatus }) {
  const look = useNotebook()
  const [ink, edge, fill] = {
    overdue: [look.danger, look.danger, 'transparent'],
    not_started: [look.inkSoft, look.line, look.raised],
    active: [look.amberText, look.isNight ? look.amberText : look.amberTint, look.amberTint],
    completed: [look.amberText, look.isNight ? look.amberText : look.amberTint, look.amberTint],
  }[status]
  return (
    <View style={[styles.chip, { borderColor: edge, backgroundColor: fill }]}>
      <Text style={face(look, 'bold', 10.5, { ...styles.status, color: ink })}>{PLAN_STATUS_LABEL[status]}</Text>
    </View>
  )
}

/** How a finished plan went; nothing where nobody said. */
export function OutcomeChip({ outcome }: { outcome: string | null }) {
  const look = useNotebook()
  const known = PLAN_OUTCOMES.find((one) => one === outcome)
  if (!known) return null
  const { label, icon } = OUTCOME_LOOK[known]
  const ink = { worked: look.green, partial: look.amberText, flopped: look.inkSoft, abandoned: look.inkSoft }[known]
  return (
    <View style={[styles.chip, { borderColor: look.line, backgroundColor: look.raised }]}>
      <Icon name={icon} size={13} color={ink} />
      <Text style={face(look, 'semibold', 12, { lineHeight: 16, color: ink })}>{label}</Text>
    </View>
  )
}

const styles = StyleSheet.create({
  chip: {
    alignSelf: 'flex-start',
    flexDirection: 'row',
    alignItems: 'center',
    gap: 4,
    paddingHorizontal: 8,
    paddingVertical: 3,
    borderWidth: 1,
    borderRadius: 999,
  },
  status: { lineHeight: 15, letterSpacing: 0.8, textTransform: capitals },
})
