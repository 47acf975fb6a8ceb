import { StyleSheet, View } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { asPlanType } from '@/features/plan-rows/plan-looks'
import { PressableScale } from '@/ui/motion/press'
import { Card, ProgressBar } from '@/ui/notebook-kit'
import { opening } from '@/ui/screen/open-path'
import { MetaChip } from '../meta-chip'
import { StatusChip } from '../plan-chips'
import { TypeMark } from '../type-mark'
import type { PlanLine } from './card-rules'

export function PlanCard({ plan: { id, status, title, type, line, pct, chips } }: { plan: PlanLine }) {
  const look = useNotebook()
  const open = opening(`/plan/${id}`)
  return (
    <PressableScale role={open ? 'link' : 'group'} scaleTo={0.98} disabled={!open} onPress={open}>
      <Card style={styles.card}>
        <View style={styles.head}>
          <TypeMark type={asPlanType(type)} size={46} />
          <View style={styles.words}>
            <Text numberOfLines={2} style={face(look, 'bold', 16, { lineHeight: 21 })}>
              {title}
            </Text>
            <Text numberOfLines={2} style={face(look, 'regular', 13.5, { color: look.inkSoft, lineHeight: 19 })}>
              {line}
            </Text>
          </View>
          <View style={styles.figures}>
            <StatusChip status={status} />
            {!!pct && <Text style={face(look, 'bold', 16, { lineHeight: 21 })}>{pct}%</Text>}
          </View>
        </View>
        {pct !== null && <ProgressBar pct={pct} />}
        <View style={styles.chips}>
          {chips.map(({ icon, text }) => (
            <MetaChip key={icon} icon={icon} text={text} />
          ))}
        </View>
      </Card>
    </PressableScale>
  )
}

const styles = StyleSheet.create({
  card: { gap: 12 },
  head: { flexDirection: 'row', alignItems: 'center', gap: 12 },
  words: { flex: 1, gap: 2 },
  figures: { alignItems: 'flex-end', gap: 3 },
  chips: { flexDirection: 'row', flexWrap: 'wrap', gap: 6 },
})
