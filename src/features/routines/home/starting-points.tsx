import { StyleSheet, View } from 'react-native'
import Animated from 'react-native-reanimated'
import { face, kicker, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { ButtonRow } from '@/ui/foot'
import { tap } from '@/ui/haptics'
import { Icon } from '@/ui/icon'
import { rise } from '@/ui/motion-kit'
import { Card, PrintedButton, QuietButton, Rule } from '@/ui/notebook-kit'
import { Pressable } from '@/ui/pressable'
import { Chip, ChipRow, ErrorLine, go, SectionLabel, Soft } from '@/ui/screen-kit'
import { RoutineMark, StepIcon } from '../marks'
import { PART_REMIND_AT, timeWords } from '../routine-rules'
import { type RoutineTemplate, templateSummary } from '../templates'
import { routineChip } from './routine-chip'
import type { StartingPoints } from './use-starting-points'

const Chips = ({ starts: { list, shown, pick, busy } }: { starts: StartingPoints }) => (
  <ChipRow>
    {list.map((template) => (
      <Chip
        small
        key={template.key}
        {...routineChip(template)}
        selected={template === shown}
        disabled={busy && template !== shown}
        onPress={() => pick(template.key)}
      />
    ))}
  </ChipRow>
)

/** Stands where there is no routine yet. */
export function FirstStarts({ starts }: { starts: StartingPoints }) {
  const look = useNotebook()
  return (
    <>
      <Card style={styles.first}>
        <Text style={kicker(look)}>Or start from one of these</Text>
        <Soft text="A routine is a few steps you do together, like your morning. Habits stay as single ticks." />
        <Chips starts={starts} />
        <View>
          <Rule />
          <Pressable
            role="button"
            hitSlop={{ top: 6, bottom: 10 }}
            onPress={() => {
              tap()
              go('/routine-edit')
            }}
            style={({ pressed }) => [styles.row, pressed && styles.pressed]}
          >
            <View style={[styles.box, { borderColor: look.line }]}>
              <Icon name="add" size={18} color={look.ink} />
            </View>
            <Text style={face(look, 'semibold', 15, { ...styles.fills, lineHeight: 20 })}>Start from scratch</Text>
            <Icon name="chevron-forward" size={15} color={look.inkFaint} />
          </Pressable>
        </View>
      </Card>
      <Picked starts={starts} />
    </>
  )
}

/** Those that aren't used yet, below somebody's own routines. */
export function MoreStarts({ starts, enters }: { starts: StartingPoints; enters: number }) {
  if (starts.list.length === 0) return null
  return (
    <>
      <SectionLabel text="Add from a starting point" />
      <Animated.View entering={rise(enters)} style={styles.more}>
        <Chips starts={starts} />
      </Animated.View>
      <Picked starts={starts} />
    </>
  )
}

const Picked = ({ starts }: { starts: StartingPoints }) =>
  starts.shown && (
    <Animated.View key={starts.shown.key} entering={rise()}>
      <StartCard template={starts.shown} starts={starts} />
    </Animated.View>
  )

/** What a starting point holds, to take it as it is or change it first. */
function StartCard({ template, starts }: { template: RoutineTemplate; starts: StartingPoints }) {
  const look = useNotebook()
  const { name, emoji, blurb, part, steps } = template
  return (
    <Card style={styles.card}>
      <View style={styles.row}>
        <View style={[styles.box, { borderColor: look.line }]}>
          <RoutineMark emoji={emoji} size={18} />
        </View>
        <View style={styles.fills}>
          <Text numberOfLines={1} style={face(look, 'bold', 16.5, { lineHeight: 22 })}>
            {name}
          </Text>
          <Soft text={templateSummary(template)} style={styles.small} />
        </View>
      </View>
      <Soft text={blurb} />
      <View style={styles.steps}>
        {steps.map(({ title, minutes }) => (
          <View key={title} style={styles.step}>
            <View style={styles.glyph}>
              <StepIcon title={title} size={14} />
            </View>
            <Text numberOfLines={1} style={face(look, 'regular', 14.5, { ...styles.fills, lineHeight: 20 })}>
              {title}
            </Text>
            {minutes > 0 && <Soft text={`${minutes} min`} style={styles.small} />}
          </View>
        ))}
      </View>
      <View style={styles.step}>
        <View style={styles.glyph}>
          <Icon name="notifications-outline" size={14} color={look.inkSoft} />
        </View>
        <Soft text={`Reminds you at ${timeWords(PART_REMIND_AT[part])}`} style={styles.small} />
      </View>
      <ErrorLine text={starts.error ?? (starts.again && !starts.busy ? "That didn't save. Try again." : null)} />
      <ButtonRow>
        <QuietButton label="Change it first" disabled={starts.busy} onPress={() => starts.changeFirst(template)} />
        <PrintedButton
          label={starts.again ? 'Try again' : 'Use as is'}
          loading={starts.busy}
          onPress={() => void starts.take(template)}
        />
      </ButtonRow>
    </Card>
  )
}

const styles = StyleSheet.create({
  first: { gap: 12 },
  more: { marginBottom: 14 },
  card: { gap: 12 },
  row: { flexDirection: 'row', alignItems: 'center', gap: 11 },
  pressed: { opacity: 0.7 },
  fills: { flex: 1 },
  box: { width: 36, height: 36, alignItems: 'center', justifyContent: 'center', borderWidth: 1, borderRadius: 11 },
  steps: { gap: 7 },
  step: { flexDirection: 'row', alignItems: 'center', gap: 9 },
  glyph: { width: 18, alignItems: 'center' },
  small: { fontSize: 13, lineHeight: 18 },
})
