import { useState } from 'react'
import { StyleSheet } from 'react-native'
import { useLoad } from '@/core/data/use-load'
import { useToday } from '@/core/day/use-today'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { useUserId } from '@/core/session/session'
import { STEP_MAX, type StepDraft, type WeekStep, wordsElsewhere } from '@/features/week-steps/step-rules'
import { loadToward, type TowardGoal } from '@/features/week-steps/toward-store'
import { type DayChoice, dayChoices, weekName } from '@/features/week-steps/week-words'
import { ButtonRow } from '@/ui/foot'
import { Icon } from '@/ui/icon'
import { Gliding, Sheet, SheetBody } from '@/ui/motion-kit'
import { Chip, PrintedButton, QuietButton, SkeletonCard } from '@/ui/notebook-kit'
import { Pressable } from '@/ui/pressable'
import {
  type Action,
  ChipRow,
  LinkText,
  OtherVersion,
  ScrollRow,
  SectionLabel,
  SheetTitle,
  Soft,
  TextBox,
} from '@/ui/screen-kit'
import { LoadError } from '@/ui/states'
import { activeLines, canAddLine, doneSteps, hasRoom, hasWords, placesFor } from './line-rules'
import type { Target } from './save-lines'
import { type ExtraIdea, type ShowSaved, useWeekPlan } from './use-week-plan'

type Props = {
  visible: boolean
  onClose: () => void
  /** Its Monday. */
  weekStart: string
  /** What the steps are toward. Without it the sheet asks. */
  target?: Target
  saveLabel?: string
  extraIdea?: ExtraIdea
  onSaved?: ShowSaved
}

/** Writes, plans and lets go of the up to three steps of a week toward one plan or team goal. */
export function PlanWeekSheet({ visible, onClose, target, ...rest }: Props) {
  // All that was written toward, the one on the sheet last.
  const [chosen, setChosen] = useState<readonly Target[]>([])
  const close = () => {
    // It opens with the last one again. What was left for the others waits until they are chosen: nobody would see it saved.
    setChosen((now) => now.slice(-1))
    onClose()
  }
  return (
    <Sheet bare visible={visible} onClose={close}>
      {target ? (
        <WeekForm {...rest} target={target} named onClose={close} />
      ) : (
        <AskingTarget
          {...rest}
          chosen={chosen}
          onChoose={(next) => setChosen((now) => [...now.filter((one) => !isSame(one, next)), next])}
          onClose={close}
        />
      )}
    </Sheet>
  )
}

type FormProps = Omit<Props, 'visible' | 'target'>

const isSame = (a: Target, b: Target | null) => a.parent.kind === b?.parent.kind && a.parent.id === b.parent.id

const targetsOf = (toward: TowardGoal[]): Target[] =>
  toward.flatMap(({ parent, title, running }) => (running ? [{ parent, title }] : []))

type AskingProps = FormProps & { chosen: readonly Target[]; onChoose: (target: Target) => void }

function AskingTarget({ chosen, onChoose, ...props }: AskingProps) {
  const { weekStart, onClose } = props
  const uid = useUserId()
  const today = useToday()
  const { data, failed, reload } = useLoad(
    uid && `toward:${uid}:${today}`,
    async () => (await loadToward(uid, today)) ?? Promise.reject(),
    ['plans', 'plan_members'],
  )
  const choices = data ? targetsOf(data) : null
  const now = chosen.at(-1) ?? (choices?.length === 1 ? (choices[0] ?? null) : null)

  const asks = (
    <>
      <SectionLabel text="What is it toward?" />
      {choices === null && (failed ? <LoadError compact onRetry={reload} /> : <SkeletonCard height={36} />)}
      {choices?.length === 0 && <Soft text="Start a plan or a team goal first, then its steps can go here." />}
      <ChipRow>
        {choices?.map((choice) => (
          <Chip
            key={choice.parent.id}
            label={choice.title}
            icon={choice.parent.kind === 'plan' ? 'calendar-outline' : 'flag-outline'}
            selected={isSame(choice, now)}
            onPress={() => onChoose(choice)}
          />
        ))}
      </ChipRow>
    </>
  )
  if (now) {
    return (
      <WeekForm key={now.parent.id} {...props} target={now} others={chosen.slice(0, -1)}>
        {asks}
      </WeekForm>
    )
  }
  return (
    <SheetBody foot={<QuietButton label="Cancel" onPress={onClose} />}>
      <Heading weekStart={weekStart} />
      {asks}
    </SheetBody>
  )
}

function Heading({ weekStart, title }: { weekStart: string; title?: string }) {
  const next = weekName(weekStart, useToday()) === 'Next week'
  return (
    <>
      <SheetTitle text={next ? "Next week's steps" : "This week's steps"} />
      <Soft text={`Up to three. Small is good.${title ? ` Toward ${title}.` : ''}`} style={styles.hint} />
    </>
  )
}

type WeekFormProps = FormProps & {
  target: Target
  named?: boolean
  /** What else was written toward: it is saved as well. */
  others?: readonly Target[]
  children?: React.ReactNode
}

function WeekForm({
  weekStart,
  target,
  named = false,
  others = [],
  saveLabel = 'Save the week',
  extraIdea,
  onSaved,
  onClose,
  children,
}: WeekFormProps) {
  const plan = useWeekPlan(useUserId(), weekStart, target, { close: onClose, saved: onSaved }, extraIdea)
  const { steps, lines, today, action } = plan
  const busy = action.busy !== null
  const days = dayChoices(weekStart, today)
  const changing =
    <A extends unknown[]>(change: (...given: A) => void) =>
    (...given: A) => {
      action.say(null)
      change(...given)
    }
  return (
    <SheetBody
      error={action.error}
      foot={
        <ButtonRow>
          <QuietButton label="Cancel" disabled={busy} onPress={onClose} />
          {steps && <PrintedButton label={saveLabel} loading={busy} onPress={() => plan.save(others)} />}
        </ButtonRow>
      }
    >
      <Heading weekStart={weekStart} title={named ? target.title : undefined} />
      {children}
      {!steps && plan.failed && <LoadError compact onRetry={plan.reload} />}
      {!steps && plan.loading && <SkeletonCard height={120} />}
      {steps && hasRoom(lines, steps) && plan.ideas.length > 0 && (
        <Ideas ideas={plan.ideas} onTake={changing(plan.take)} />
      )}
      {steps && doneSteps(steps).map((step) => <DoneStep key={step.id} step={step} />)}
      {steps &&
        lines.map((line, place) => (
          <Line
            key={line.id}
            line={line}
            step={steps.find(({ id }) => id === line.id)}
            action={action}
            first={place === 0}
            days={days}
            canGo={!line.isNew || activeLines(lines).length > 1 || hasWords(line)}
            onChange={changing((part) => plan.change(line.id, part))}
            onRemove={changing(() => plan.remove(line.id))}
          />
        ))}
      {steps && canAddLine(lines, steps) && (
        <LinkText label="Add another" icon="add" onPress={changing(plan.add)} style={styles.add} />
      )}
      {steps && placesFor(steps) === 0 && <Soft text="This week's three are done. That counts." style={styles.add} />}
    </SheetBody>
  )
}

type IdeasProps<T> = { ideas: T[]; onTake: (idea: T) => void }

function Ideas<T extends { key: string; label: string }>({ ideas, onTake }: IdeasProps<T>) {
  const look = useNotebook()
  return (
    <Gliding>
      <SectionLabel text="Ideas from what you already have" />
      {ideas.map((idea) => (
        <Pressable
          key={idea.key}
          // The next one comes to its place.
          once
          role="button"
          aria-label={`Add: ${idea.label}`}
          onPress={() => onTake(idea)}
          style={({ pressed }) => [styles.idea, { borderColor: look.line }, pressed && styles.pressed]}
        >
          <Icon name="add" size={16} color={look.amberText} />
          {/* It may begin with a plan's long title. */}
          <Text numberOfLines={4} style={face(look, 'medium', 14, styles.ideaText)}>
            {idea.label}
          </Text>
        </Pressable>
      ))}
    </Gliding>
  )
}

function DoneStep({ step }: { step: WeekStep }) {
  const look = useNotebook()
  return (
    <Text numberOfLines={2} style={face(look, 'regular', 14, { ...styles.done, color: look.inkSoft })}>
      {`Done: ${step.body}`}
    </Text>
  )
}

type LineProps = {
  line: StepDraft
  /** As it is stored, if it is. */
  step: WeekStep | undefined
  action: Action
  first: boolean
  days: DayChoice[]
  canGo: boolean
  onChange: (part: Partial<StepDraft>) => void
  onRemove: () => void
}

function Line({ line, step, action, first, days, canGo, onChange, onRemove }: LineProps) {
  const look = useNotebook()
  if (line.letGo) {
    return (
      <Gliding style={styles.gone}>
        <Text style={face(look, 'regular', 14, { ...styles.ideaText, color: look.inkSoft })}>
          {`Letting go: ${line.body.trim() || step?.body}`}
        </Text>
        <LinkText label="Keep it" onPress={() => onChange({ letGo: false })} />
      </Gliding>
    )
  }
  const chosen = days.findIndex(({ date }) => date === line.day)
  const elsewhere = step ? wordsElsewhere(line, step) : null
  const settle = ({ body = '' }: { body?: string }) =>
    onChange({ body, tried: [], seen: { body: elsewhere ?? '', day: line.seen?.day ?? null } })
  return (
    <Gliding style={styles.line}>
      <TextBox
        aria-label="A step for this week"
        placeholder={first ? 'Call the gym and ask about classes' : 'Another small step'}
        maxLength={STEP_MAX}
        value={line.body}
        onChangeText={(body) => onChange({ body })}
      />
      <OtherVersion
        form={{
          value: { body: line.body },
          ready: true,
          elsewhere: elsewhere === null ? {} : { body: elsewhere },
          settle,
        }}
        action={action}
        says={{ body: true }}
      />
      <ScrollRow edge={20} gap={6} chosen={chosen} label="Day">
        {days.map(({ label, date }) => (
          <Chip key={label} small label={label} selected={date === line.day} onPress={() => onChange({ day: date })} />
        ))}
      </ScrollRow>
      {canGo && (
        <LinkText
          tone="quiet"
          label={line.isNew ? 'Remove' : 'Let this one go'}
          onPress={line.isNew ? onRemove : () => onChange({ letGo: true })}
        />
      )}
    </Gliding>
  )
}

const styles = StyleSheet.create({
  hint: { marginTop: 6, marginBottom: 12 },
  idea: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
    minHeight: 44,
    paddingVertical: 8,
    paddingHorizontal: 12,
    borderWidth: 1,
    borderRadius: 12,
    marginBottom: 8,
  },
  ideaText: { flex: 1, lineHeight: 19 },
  pressed: { opacity: 0.7 },
  done: { lineHeight: 20, marginTop: 6, marginBottom: 4 },
  gone: { flexDirection: 'row', alignItems: 'center', gap: 12, minHeight: 44, marginTop: 12 },
  line: { marginTop: 14, gap: 6 },
  add: { marginTop: 16 },
})
