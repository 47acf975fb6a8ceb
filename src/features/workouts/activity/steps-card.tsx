import { StyleSheet, View } from 'react-native'
import { face, kicker, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { grouped } from '@/core/numbers'
import type { HealthSource } from '@/features/health/health-rules'
import { Icon } from '@/ui/icon'
import { PressableScale } from '@/ui/motion/press'
import { CountUp } from '@/ui/motion-kit'
import { Card } from '@/ui/notebook-kit'
import { opening } from '@/ui/screen/open-path'

type Props = { steps: { value: number | null; source: HealthSource | null } | null }

export function StepsCard({ steps }: Props) {
  const look = useNotebook()
  const open = opening('/health')
  const soft = { color: look.inkSoft, lineHeight: 18 }
  return (
    <PressableScale scaleTo={0.98} disabled={!open} onPress={open}>
      <Card style={styles.card}>
        <Icon name="footsteps-outline" size={24} color={look.inkSoft} />
        <View style={styles.words}>
          <Text style={kicker(look)}>Steps today</Text>
          {typeof steps?.value === 'number' ? (
            <CountUp
              value={steps.value}
              format={grouped}
              style={face(look, 'heavy', 26, { lineHeight: 32, letterSpacing: -0.6 })}
            />
          ) : (
            <Text style={face(look, 'medium', 15, { color: look.inkSoft, lineHeight: 32 })}>
              {steps ? 'None yet' : ' '}
            </Text>
          )}
          {steps?.source === 'wendlow' && <Text style={face(look, 'regular', 13, soft)}>from your walks</Text>}
        </View>
        {open && <Icon name="chevron-forward" size={16} color={look.inkFaint} />}
      </Card>
    </PressableScale>
  )
}

const styles = StyleSheet.create({
  card: { flexDirection: 'row', alignItems: 'center', gap: 14 },
  words: { flex: 1 },
})
