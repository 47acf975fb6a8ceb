import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { face, kicker, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { useT } from '@/core/look/texts'
import { onlyDigits } from '@/core/numbers'
import { hasPath } from '@/core/paths'
import type { Habit } from '@/features/habit-rows/habits-store'
import type { HabitKind } from '@/features/habits/kinds-store'
import type { HabitsPage } from '@/features/habits/list/list-rules'
import { FieldsShut } from '@/ui/fields-shut'
import { tap } from '@/ui/haptics'
import { Gliding } from '@/ui/motion/gliding'
import { rise } from '@/ui/motion-kit'
import { Card, Chip, PrintedButton, SwitchRow } from '@/ui/notebook-kit'
import { DayChips, ErrorLine, OtherVersion, ScrollRow, Segments, Soft, TextBox } from '@/ui/screen-kit'
import {
  EMPTY_DRAFT,
  type Frequency,
  type HabitDraft,
  isComplete,
  MAX_CUE,
  MAX_NAME,
  onDays,
  planChoices,
  withIdea,
  withName,
} from './draft-rules'
import { HabitIdeas } from './habit-ideas'
import { ColorPicker, IconPicker } from './look-pickers'
import { type Form, type HabitFormState, useHabitChanges, useNewHabit } from './use-habit-form'

/** `onArrived`: the habit stands in the list, though saving it got no answer. */
export function NewHabitForm({ onArrived, ...form }: Form & { onArrived: () => void }) {
  return <HabitForm isNew page={form.page} form={useNewHabit(form, onArrived)} />
}

export function HabitChangesForm({ habit, ...form }: Form & { habit: Habit }) {
  return <HabitForm page={form.page} form={useHabitChanges(form, habit)} />
}

type FormProps = { isNew?: boolean; page: HabitsPage; form: HabitFormState }

function HabitForm({ isNew = false, page, form }: FormProps) {
  const t = useT()
  const look = useNotebook()
  const { value: draft, change, offered, action, save } = form
  const plans = offered.plans ? planChoices(page.plans, draft.planId) : []
  const busy = action.busy !== null
  if (!form.ready) return null
  return (
    // A browser gives no focus to a field that is still on its way in.
    <Gliding entering={isNew ? rise(0) : undefined}>
      <FieldsShut value={busy}>
        <Card style={styles.card}>
          <Text role="heading" style={face(look, 'bold', 19, { lineHeight: 24 })}>
            {t(isNew ? 'habits.new' : 'habits.form.edit')}
          </Text>
          {isNew && (
            <HabitIdeas
              onPick={(idea) => {
                tap()
                change(withIdea(draft, idea, offered))
              }}
            />
          )}
          <TextBox
            value={draft.name}
            onChangeText={(name) => change(withName(draft, name))}
            placeholder={t('habits.form.namePlaceholder')}
            maxLength={MAX_NAME}
            autoFocus={!isNew}
          />
          <Part label={t('habits.form.icon')}>
            <IconPicker chosen={draft.icon} onChoose={(icon) => change({ icon, iconPicked: true })} />
          </Part>
          <Part label={t('habits.form.color')}>
            <ColorPicker chosen={draft.color} onChoose={(color) => change({ color })} />
          </Part>
          <FrequencyPart draft={draft} change={change} />
          {offered.kinds && <KindPart draft={draft} change={change} />}
          {offered.cues && <CuePart cue={draft.cue} onChange={(cue) => change({ cue })} />}
          {plans.length > 0 && (
            <Part label={t('habits.form.plan')}>
              <ScrollRow>
                <Chip
                  label={t('habits.form.noPlan')}
                  selected={!draft.planId}
                  onPress={() => change({ planId: null })}
                />
                {plans.map(({ id, title }) => (
                  <Chip
                    key={id}
                    icon="calendar-outline"
                    label={title}
                    selected={id === draft.planId}
                    onPress={() => change({ planId: id })}
                  />
                ))}
              </ScrollRow>
              {draft.planId && <Soft size={13} text={t('habits.form.planHint')} />}
            </Part>
          )}
          {/* Without profiles nobody would see it. */}
          {hasPath('/u/x') && (
            <Gliding>
              <SwitchRow
                title={t('habits.form.share')}
                line={t(draft.isPublic ? 'habits.form.sharePublic' : 'habits.form.sharePrivate')}
                value={draft.isPublic}
                onChange={(isPublic) => {
                  tap()
                  change({ isPublic })
                }}
              />
            </Gliding>
          )}
          {form.stored && (
            <OtherVersion
              form={form.stored}
              action={action}
              says={{
                name: true,
                icon: t('habits.form.icon'),
                color: t('habits.form.color'),
                frequency: (often) => `${t('habits.form.frequency')}: ${often === 'custom_days' ? 'some days' : often}`,
                planId: (id) => plans.find((plan) => plan.id === id)?.title ?? t('habits.form.noPlan'),
                cue: t('habits.form.cue'),
                kind: t('habits.form.kind'),
                target: t('habits.form.countQuestion'),
              }}
            />
          )}
          <ErrorLine text={action.error} />
          <PrintedButton
            wide
            label={t(isNew ? 'habits.form.add' : 'habits.form.save')}
            loading={busy}
            disabled={!isComplete(draft)}
            onPress={save}
          />
        </Card>
      </FieldsShut>
    </Gliding>
  )
}

function Part({ label, children }: { label: string; children: ReactNode }) {
  const look = useNotebook()
  return (
    <Gliding style={styles.part}>
      <Text role="heading" aria-level={3} style={kicker(look)}>
        {label}
      </Text>
      {children}
    </Gliding>
  )
}

type PartProps = { draft: HabitDraft; change: (part: Partial<HabitDraft>) => void }

const WEEK = [0, 1, 2, 3, 4, 5, 6] as const

function FrequencyPart({ draft, change }: PartProps) {
  const t = useT()
  const options: { key: Frequency; label: string }[] = [
    { key: 'daily', label: t('habits.freq.daily') },
    { key: 'weekly', label: t('habits.freq.weekly') },
    { key: 'custom_days', label: t('habits.freq.custom') },
  ]
  return (
    <Part label={t('habits.form.frequency')}>
      <Segments
        label={t('habits.form.frequency')}
        options={options}
        chosen={draft.frequency}
        onChoose={(next) => change({ frequency: next })}
      />
      {draft.frequency === 'custom_days' && (
        <DayChips
          value={draft.days}
          onChange={(days) => change(onDays(draft, days))}
          labels={WEEK.map((day) => t(`habits.day.${day}`))}
          everyLabel={t('habits.form.pickDay')}
        />
      )}
    </Part>
  )
}

function KindPart({ draft: { kind, target }, change }: PartProps) {
  const t = useT()
  const look = useNotebook()
  const options: { key: HabitKind; label: string }[] = [
    { key: 'do', label: t('habits.kind.do') },
    { key: 'count', label: t('habits.kind.count') },
    { key: 'avoid', label: t('habits.kind.avoid') },
  ]
  return (
    <Part label={t('habits.form.kind')}>
      <Segments
        label={t('habits.form.kind')}
        options={options}
        chosen={kind}
        onChoose={(next) => change({ kind: next })}
      />
      {kind === 'count' && (
        <View style={styles.count}>
          <Text style={face(look, 'regular', 15, { flexShrink: 1, lineHeight: 21 })}>
            {t('habits.form.countQuestion')}
          </Text>
          <TextBox
            value={target}
            onChangeText={(text) => change({ target: onlyDigits(text).slice(0, 2) })}
            aria-label={t('habits.form.countA11y')}
            keyboardType="number-pad"
            maxLength={2}
            placeholder={EMPTY_DRAFT.target}
            style={styles.number}
          />
        </View>
      )}
      {kind === 'avoid' && <Soft size={13} text={t('habits.form.avoidHint')} />}
    </Part>
  )
}

const CUES = ["After I write today's page", 'After my morning coffee', 'After I brush my teeth', 'When I get home']

function CuePart({ cue, onChange }: { cue: string; onChange: (cue: string) => void }) {
  const t = useT()
  return (
    <Part label={t('habits.form.cue')}>
      <TextBox
        value={cue}
        onChangeText={onChange}
        placeholder={t('habits.form.cuePlaceholder')}
        aria-label={t('habits.form.cue')}
        maxLength={MAX_CUE}
      />
      {!cue.trim() && (
        <ScrollRow>
          {CUES.map((text) => (
            <Chip small key={text} label={text} onPress={() => onChange(text)} />
          ))}
        </ScrollRow>
      )}
    </Part>
  )
}

const styles = StyleSheet.create({
  card: { gap: 18 },
  part: { gap: 9 },
  count: { flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between', gap: 12 },
  number: { width: 64, textAlign: 'center' },
})
