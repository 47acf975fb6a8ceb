import { useState } from 'react'
import { ActivityIndicator, StyleSheet, View } from 'react-native'
import type { Load } from '@/core/data/use-load'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { parseNumber, parseWhole } from '@/core/numbers'
import { useUserId } from '@/core/session/session'
import { showDialog } from '@/platform/dialog'
import { useShutsForm } from '@/ui/fields-shut'
import { warn } from '@/ui/haptics'
import { Card, CardHead, Chip, QuietButton } from '@/ui/notebook-kit'
import { type Action, ChipRow, ErrorLine, LinkText, TextBox, useAction } from '@/ui/screen-kit'
import { LoadError } from '@/ui/states'
import {
  type HabitRuleRow,
  RULE_DEFAULT,
  RULE_METRICS,
  type RuleMetric,
  ruleText,
  ruleThresholdProblem,
} from '../rule-tick-rules'
import { type RulesLoad, removeRule, saveRule, setRuleActive } from '../rule-ticks'

const METRICS: Record<RuleMetric, { chip: string; unit: string }> = {
  steps: { chip: 'Steps', unit: 'steps in a day' },
  active_min: { chip: 'Active minutes', unit: 'minutes of movement in a day' },
  distance_m: { chip: 'Distance', unit: 'km walked or run in a day' },
}
const MOST_DIGITS = 8

/** A threshold as it is typed: metres as kilometres. */
const typed = (metric: RuleMetric, threshold: number): string =>
  String(metric === 'distance_m' ? Math.round(threshold) / 1000 : Math.round(threshold))

type Props = { habitId: string; load: Load<RulesLoad> }

/** Lets a number that is measured anyway tick the habit. */
export function HabitRule({ habitId, load }: Props) {
  const look = useNotebook()
  const [editing, setEditing] = useState(false)
  const action = useAction({ form: `rule of ${habitId}`, close: () => setEditing(false) })
  const rule = load.data?.rules[0] ?? null

  if (load.data?.available === false) return null
  const edit = () => {
    action.say(null)
    setEditing(true)
  }
  const close = () => {
    action.say(null)
    setEditing(false)
  }
  return (
    <Card>
      <CardHead title="From your health" />
      <View style={styles.body}>
        {!load.data ? (
          <LoadError compact onRetry={load.reload} />
        ) : editing ? (
          <RuleEditor habitId={habitId} rule={rule} action={action} onClose={close} />
        ) : rule ? (
          <RuleLines rule={rule} action={action} onEdit={edit} reload={load.reload} />
        ) : (
          <>
            <Text style={face(look, 'regular', 15, { lineHeight: 21 })}>
              Let a number you already track tick this habit for you. Only when you set it, and you can undo any day.
            </Text>
            <QuietButton
              label="Tick this from Health"
              loading={action.busy !== null}
              onPress={edit}
              style={styles.start}
            />
          </>
        )}
        <ErrorLine text={action.error} />
      </View>
    </Card>
  )
}

type LinesProps = { rule: HabitRuleRow; action: Action; onEdit: () => void; reload: () => Promise<void> }

function RuleLines({ rule, action, onEdit, reload }: LinesProps) {
  const look = useNotebook()
  const { id, active, metric, threshold } = rule
  const busy = action.busy !== null

  const toggle = () =>
    action.run('switch', () => setRuleActive(id, !active), {
      failed: 'Could not change it. Try again.',
      after: reload,
    })
  const remove = () =>
    action.run('remove', () => removeRule(id), {
      failed: 'Could not remove it. Try again.',
      after: reload,
    })
  const askToRemove = () =>
    showDialog({
      title: 'Remove this rule?',
      message: "It stops ticking this habit. Days it already ticked stay, still marked as the rule's.",
      buttons: [
        { text: 'Keep it', style: 'cancel' },
        { text: 'Remove', style: 'destructive', onPress: remove },
      ],
    })
  return (
    <>
      <View style={styles.lines}>
        <Text style={face(look, 'semibold', 15, { lineHeight: 21, color: active ? look.ink : look.inkFaint })}>
          {ruleText(metric, threshold)}, tick this.
        </Text>
        <Text style={face(look, 'regular', 13.5, { lineHeight: 19, color: look.inkSoft })}>
          {active ? 'On. A day it ticks says so, with Undo.' : 'Off. It ticks nothing until you turn it on.'}
        </Text>
      </View>
      <View style={styles.buttons}>
        <QuietButton label={active ? 'Turn off' : 'Turn on'} disabled={busy} onPress={toggle} />
        <LinkText label="Change" disabled={busy} onPress={onEdit} style={styles.word} />
        <LinkText label="Remove" tone="danger" disabled={busy} onPress={askToRemove} style={styles.word} />
        {busy && <ActivityIndicator size="small" color={look.inkSoft} />}
      </View>
    </>
  )
}

type EditorProps = {
  habitId: string
  rule: HabitRuleRow | null
  action: Action
  onClose: () => void
}

const isMetric = (metric: string | undefined): metric is RuleMetric => RULE_METRICS.includes(metric as RuleMetric)

function RuleEditor({ habitId, rule, action, onClose }: EditorProps) {
  const look = useNotebook()
  const uid = useUserId()
  const [metric, setMetric] = useState<RuleMetric>(isMetric(rule?.metric) ? rule.metric : 'steps')
  const [text, setText] = useState(typed(metric, rule?.threshold ?? RULE_DEFAULT[metric]))
  const isDistance = metric === 'distance_m'
  useShutsForm(action.busy === 'save')

  const choose = (next: RuleMetric) => {
    setMetric(next)
    setText(typed(next, RULE_DEFAULT[next]))
    action.say(null)
  }
  const save = () => {
    const number = isDistance ? parseNumber(text) : parseWhole(text)
    const problem = ruleThresholdProblem(metric, number)
    if (problem || number === null) {
      warn()
      action.say(problem)
      return
    }
    const threshold = Math.round(isDistance ? number * 1000 : number)
    void action.run('save', () => saveRule(uid, habitId, metric, threshold), { close: onClose })
  }
  return (
    <>
      <ChipRow>
        {RULE_METRICS.map((key) => (
          <Chip key={key} label={METRICS[key].chip} selected={key === metric} onPress={() => choose(key)} />
        ))}
      </ChipRow>
      <View style={styles.typed}>
        <TextBox
          aria-label={METRICS[metric].unit}
          inputMode={isDistance ? 'decimal' : 'numeric'}
          maxLength={MOST_DIGITS}
          value={text}
          onChangeText={(next) => {
            setText(next)
            action.say(null)
          }}
          style={styles.box}
        />
        <Text style={face(look, 'regular', 14.5, { ...styles.unit, color: look.inkSoft })}>{METRICS[metric].unit}</Text>
      </View>
      <View style={styles.buttons}>
        <QuietButton label="Save rule" loading={action.busy !== null} onPress={save} />
        <LinkText label="Cancel" tone="quiet" disabled={action.busy !== null} onPress={onClose} style={styles.word} />
      </View>
    </>
  )
}

const styles = StyleSheet.create({
  body: { gap: 12 },
  start: { alignSelf: 'flex-start' },
  lines: { gap: 2 },
  buttons: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', columnGap: 18, rowGap: 10 },
  word: { alignSelf: 'center' },
  typed: { flexDirection: 'row', alignItems: 'center', gap: 10 },
  box: { width: 104 },
  unit: { flex: 1, lineHeight: 20 },
})
