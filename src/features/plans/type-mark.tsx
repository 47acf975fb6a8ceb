import { StyleSheet, View } from 'react-native'
import { useNotebook } from '@/core/look/notebook'
import { PLAN_TYPE_LOOK, type PlanType, planTypeAccent } from '@/features/plan-rows/plan-looks'
import { Icon } from '@/ui/icon'

/** The sign of a plan's type, in its colour. */
export function TypeMark({ type, size }: { type: PlanType; size: number }) {
  const look = useNotebook()
  return (
    <View
      aria-hidden
      style={[styles.mark, { width: size, height: size, backgroundColor: look.raised, borderColor: look.line }]}
    >
      <Icon name={PLAN_TYPE_LOOK[type].icon} size={22} color={planTypeAccent(type, look.isNight)} />
    </View>
  )
}

const styles = StyleSheet.create({
  mark: { alignItems: 'center', justifyContent: 'center', borderWidth: 1, borderRadius: 14 },
})
