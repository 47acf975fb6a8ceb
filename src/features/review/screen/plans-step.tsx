import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { dateWords } from '@/core/date-words'
import { face, kicker, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import type { Plan } from '@/features/plan-rows/plans-store'
import { restOn } from '@/features/plan-rows/rests-rules'
import { LetGoButton, LetGoSheet } from '@/features/teams/closing/let-go'
import { finishMoment } from '@/ui/motion-kit'
import { Card, Chip, QuietButton } from '@/ui/notebook-kit'
import { ChipRow, Field, go, LinkText, Segments, Soft } from '@/ui/screen-kit'
import { QUIET_LINE } from '../quiet-store'
import { MAX_LINE } from '../review-store'
import type { MyGoal } from '../team-notes'
import { type Choice, changePlan, type PlanAnswer, planAnswer, REST_DAYS, typeLines, withFirst } from './form'
import type { Review } from './use-review'

const CHOICES: { key: Choice; label: string }[] = [
  { key: 'keep', label: 'Keep' },
  { key: 'change', label: 'Change' },
  { key: 'rest', label: 'Rest' },
]
const RESTS = [
  { days: 3, label: '3 days' },
  { days: 7, label: 'A week' },
  { days: 14, label: '2 weeks' },
]

/** What becomes of each plan that the person leads, and of their team goals. */
export function PlansStep({ review }: { review: Review }) {
  const { led, goals, quietIds } = review
  return (
    <>
      {led.length === 0 && (
        <Card>
          <Soft text="No plans you lead are running. That is fine too." />
        </Card>
      )}
      {led.map((plan) => (
        <PlanCard key={plan.id} plan={plan} review={review} />
      ))}
      {withFirst(goals, quietIds).map((goal) => (
        <GoalCard key={goal.id} goal={goal} isQuiet={quietIds.includes(goal.id)} />
      ))}
    </>
  )
}

function PlanCard({ plan, review }: { plan: Plan; review: Review }) {
  const look = useNotebook()
  const { form, change, day, quietIds, mayChangePlans } = review
  const answer = planAnswer(form, plan.id)
  const rest = restOn(plan.rests, day)
  const choice = mayChangePlans ? answer.choice : 'keep'
  const decide = (part: Partial<PlanAnswer>) => change(changePlan(form, plan.id, part))
  return (
    <Card style={styles.card}>
      <Title text={plan.title} />
      {quietIds.includes(plan.id) && <Soft text={QUIET_LINE} />}
      {!!plan.ifThen && (
        <Text style={face(look, 'regular', 14.5, { lineHeight: 21, fontStyle: 'italic' })}>{plan.ifThen}</Text>
      )}
      {rest && <Soft text={`Resting until ${dateWords(rest.to, 'date')}.`} />}
      <Segments
        label={`What to do with ${plan.title}`}
        options={mayChangePlans ? CHOICES : CHOICES.slice(0, 1)}
        chosen={choice}
        onChoose={(next) => decide({ choice: next })}
      />
      {choice === 'rest' && (
        <>
          <ChipRow>
            {RESTS.map(({ days, label }) => (
              <Chip
                key={days}
                label={label}
                selected={days === (answer.days ?? REST_DAYS)}
                onPress={() => decide({ days })}
              />
            ))}
          </ChipRow>
          <Soft text="From tomorrow. Its days pause and its end moves out, so nothing resets." />
        </>
      )}
      {choice === 'change' && (
        <View style={styles.lines}>
          <Field
            label="When, then"
            placeholder="When I finish work, I will walk 20 minutes"
            multiline
            submitBehavior="blurAndSubmit"
            maxLength={MAX_LINE}
            value={answer.ifThen ?? plan.ifThen ?? ''}
            onChangeText={(text) => change(typeLines(form, plan, { ifThen: oneLineOf(text) }))}
          />
          <Field
            label="If it gets hard"
            placeholder="If it rains, then I will do the 10 minute stretch"
            multiline
            submitBehavior="blurAndSubmit"
            maxLength={MAX_LINE}
            value={answer.obstacle ?? plan.obstaclePlan ?? ''}
            onChangeText={(text) => change(typeLines(form, plan, { obstacle: oneLineOf(text) }))}
            style={styles.last}
          />
        </View>
      )}
      <LinkText
        tone="quiet"
        label="Finish or let it go"
        spoken={`Finish ${plan.title} or let it go`}
        onPress={() => go(`/plan/${plan.id}`)}
      />
    </Card>
  )
}

const oneLineOf = (text: string) => text.replaceAll('\n', ' ')

function GoalCard({ goal, isQuiet }: { goal: MyGoal; isQuiet: boolean }) {
  const look = useNotebook()
  const [lettingGo, setLettingGo] = useState(false)
  const { id, title, teamSize } = goal
  return (
    <Card style={styles.card}>
      <View>
        <Text style={kicker(look)}>Team goal</Text>
        <Title text={title} />
      </View>
      {isQuiet && <Soft text={QUIET_LINE} />}
      <View style={styles.buttons}>
        <QuietButton icon="open-outline" label="Open" onPress={() => go(`/team/${id}`)} />
        {goal.isOwner && <LetGoButton onPress={() => setLettingGo(true)} />}
      </View>
      {goal.isOwner && (
        <LetGoSheet
          visible={lettingGo}
          visionId={id}
          title={title}
          teamSize={teamSize}
          onClose={() => setLettingGo(false)}
          onDone={(result) => {
            setLettingGo(false)
            if (result === 'ok') void finishMoment.show({ kind: 'letgo', id: `vision:${id}`, title })
          }}
        />
      )}
    </Card>
  )
}

function Title({ text }: { text: string }) {
  const look = useNotebook()
  return (
    <Text role="heading" aria-level={2} numberOfLines={2} style={face(look, 'bold', 17, { lineHeight: 23 })}>
      {text}
    </Text>
  )
}

const styles = StyleSheet.create({
  card: { gap: 10 },
  lines: { marginTop: 4 },
  last: { marginBottom: 0 },
  buttons: { flexDirection: 'row', flexWrap: 'wrap', gap: 10 },
})
