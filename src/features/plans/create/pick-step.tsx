import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import Animated from 'react-native-reanimated'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { useT } from '@/core/look/texts'
import { tap } from '@/ui/haptics'
import { Icon } from '@/ui/icon'
import { PressableScale } from '@/ui/motion/press'
import { rise } from '@/ui/motion-kit'
import { Card } from '@/ui/notebook-kit'
import { SectionLabel, Soft } from '@/ui/screen-kit'
import { MetaChip } from '../meta-chip'
import { TypeMark } from '../type-mark'
import { PLAN_TEMPLATES, type PlanTemplate } from './templates'
import type { NewPlanState } from './use-new-plan'

/** A blank plan, or a template to begin with. */
export function PickStep({ state: { begin } }: { state: NewPlanState }) {
  const look = useNotebook()
  const tr = useT()
  const pick = (template: PlanTemplate | null) => {
    tap()
    begin(template)
  }
  return (
    <>
      <Text role="heading" aria-level={2} style={face(look, 'bold', 20, { lineHeight: 26, letterSpacing: -0.3 })}>
        {tr('plans.pick.title')}
      </Text>
      <Soft text={tr('plans.pick.sub')} style={styles.about} />
      <Choice place={0} onPress={() => pick(null)}>
        <View style={styles.head}>
          <TypeMark type="custom" size={44} />
          <View style={styles.words}>
            <Text style={face(look, 'bold', 16, { lineHeight: 21 })}>{tr('plans.blank')}</Text>
            <Soft text={tr('plans.blank.sub')} />
          </View>
          <Icon name="chevron-forward" size={18} color={look.inkFaint} />
        </View>
      </Choice>
      <SectionLabel text={tr('plans.templates')} />
      {PLAN_TEMPLATES.map((template, at) => (
        <Choice key={template.id} place={at + 1} onPress={() => pick(template)}>
          <View style={styles.head}>
            <TypeMark type={template.type} size={44} />
            <View style={styles.words}>
              <Text numberOfLines={1} style={face(look, 'bold', 16, { lineHeight: 21 })}>
                {template.title}
              </Text>
              <View style={styles.chips}>
                <MetaChip text={tr('plans.tpl.days', { n: template.days })} />
                <MetaChip icon="repeat-outline" text={tr.plural(template.daily.length, 'plans.tpl.habits')} />
              </View>
            </View>
          </View>
          <Text numberOfLines={2} style={face(look, 'regular', 14, { color: look.inkSoft, lineHeight: 20 })}>
            {template.description}
          </Text>
        </Choice>
      ))}
    </>
  )
}

const Choice = ({ place, onPress, children }: { place: number; onPress: () => void; children: ReactNode }) => (
  <Animated.View entering={rise(place)}>
    <PressableScale scaleTo={0.98} onPress={onPress}>
      <Card style={styles.card}>{children}</Card>
    </PressableScale>
  </Animated.View>
)

const styles = StyleSheet.create({
  about: { marginTop: 4, marginBottom: 16 },
  card: { gap: 10 },
  head: { flexDirection: 'row', alignItems: 'center', gap: 12 },
  words: { flex: 1, gap: 4 },
  chips: { flexDirection: 'row', flexWrap: 'wrap', gap: 6 },
})
