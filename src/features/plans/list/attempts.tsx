import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import Animated from 'react-native-reanimated'
import { useToday } from '@/core/day/use-today'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import type { Places } from '@/core/places'
import { OUTCOME_LOOK, PLAN_OUTCOMES, type PlanOutcome } from '@/features/plan-rows/plan-looks'
import { changePlan } from '@/features/plan-rows/plan-writes'
import type { Plan } from '@/features/plan-rows/plans-store'
import { type PlanProgress, planProgress } from '@/features/plan-rows/progress-rules'
import { usePlans } from '@/features/plan-rows/use-plans'
import { tap } from '@/ui/haptics'
import { Icon } from '@/ui/icon'
import { PressableScale } from '@/ui/motion/press'
import { rise } from '@/ui/motion-kit'
import { Card, Chip, ProgressBar, QuietButton } from '@/ui/notebook-kit'
import { opening } from '@/ui/screen/open-path'
import { type Action, ChipRow, ErrorLine, go, LinkText, SectionLabel, Soft, useAction } from '@/ui/screen-kit'
import { LoadError } from '@/ui/states'
import { OutcomeChip } from '../plan-chips'
import { hasEnded, leads, linkableTo, standingOf } from './attempt-rules'

type Goal = Pick<Places['goal below'], 'uid' | 'goalId' | 'isMember' | 'completed'>

/** The person's plans that are aimed at a team goal, how each went, and the way to aim another one. */
export function Attempts({ uid, goalId, isMember, completed }: Goal) {
  const today = useToday()
  const load = usePlans(uid)
  const failed = load.failed && !load.savedAt
  const action = useAction({ form: `attempts ${goalId}` })
  const [linking, setLinking] = useState(false)
  const [judging, setJudging] = useState<string | null>(null)

  const plans = load.data?.plans ?? []
  const attempts = plans.filter(({ visionId }) => visionId === goalId)
  const linkable = linkableTo(plans, goalId)
  // None was aimed at a goal that is over, and none will be.
  if (attempts.length === 0 && (!isMember || (completed && !failed))) return null

  const judge = async (id: string, outcome: PlanOutcome) => {
    if (action.busy) return
    const show = (shown: PlanOutcome | null) => load.change((now) => withPlan(now, id, { outcome: shown }))
    setJudging(null)
    show(outcome)
    const saved = await action.run(id, () => changePlan(id, { outcome }), {
      failed: "Couldn't save that. Check your connection and try again.",
    })
    if (!saved) show(null)
  }
  const aim = (id: string) => {
    tap()
    return action.run(id, () => changePlan(id, { vision_id: goalId }), {
      failed: "Couldn't add that plan. Check your connection and try again.",
      after: () => load.change((now) => withPlan(now, id, { visionId: goalId })),
      close: () => setLinking(false),
    })
  }
  const toggleLinking = () => {
    action.say(null)
    setLinking(!linking)
  }
  return (
    <View style={styles.section}>
      <SectionLabel text="Attempts" />
      <Soft
        text="Plans aimed at this team goal. Each one either worked or it did not, and both are worth knowing."
        style={styles.about}
      />
      {failed && (
        <View style={styles.about}>
          <LoadError compact title="Couldn't load your plans" onRetry={load.reload} />
        </View>
      )}
      {attempts.map((plan, at) => (
        <Animated.View key={plan.id} entering={rise(at)}>
          <Attempt
            plan={plan}
            progress={planProgress(plan, load.data?.habits ?? [], today)}
            today={today}
            action={action}
            judging={judging === plan.id}
            onJudge={() => setJudging(plan.id)}
            onOutcome={(outcome) => void judge(plan.id, outcome)}
          />
        </Animated.View>
      ))}
      {attempts.length === 0 && !completed && load.data && !failed && <NoneYet />}
      {isMember && !completed && (
        <View style={styles.row}>
          <QuietButton
            icon="add"
            label="Start a plan"
            onPress={() => go(`/plan-new?vision=${encodeURIComponent(goalId)}`)}
          />
          {linkable.length > 0 && (
            <QuietButton
              icon={linking ? 'close' : 'link-outline'}
              label={linking ? 'Cancel' : 'Add one I have'}
              disabled={action.busy !== null}
              onPress={toggleLinking}
            />
          )}
        </View>
      )}
      {linking && (
        <Animated.View entering={rise(0)}>
          <ChipRow style={styles.choices}>
            {linkable.map(({ id, title }) => (
              <Chip
                key={id}
                oneLine
                icon="calendar-outline"
                label={title}
                disabled={action.busy !== null}
                onPress={() => void aim(id)}
              />
            ))}
          </ChipRow>
        </Animated.View>
      )}
      <ErrorLine text={action.error} />
    </View>
  )
}

type AttemptProps = {
  plan: Plan
  progress: PlanProgress
  today: string
  action: Action
  judging: boolean
  onJudge: () => void
  onOutcome: (outcome: PlanOutcome) => void
}

function Attempt({ plan, progress, today, action, judging, onJudge, onOutcome }: AttemptProps) {
  const look = useNotebook()
  const { id, title, outcome } = plan
  const open = opening(`/plan/${id}`)
  const { pct } = progress
  const isJudged = PLAN_OUTCOMES.some((one) => one === outcome)
  return (
    <Card style={styles.card}>
      <PressableScale role={open ? 'link' : 'group'} scaleTo={0.99} disabled={!open} onPress={open} style={styles.card}>
        <View style={styles.head}>
          <View style={styles.words}>
            <Text numberOfLines={2} style={face(look, 'semibold', 16, { lineHeight: 21 })}>
              {title}
            </Text>
            <Text numberOfLines={2} style={face(look, 'regular', 13.5, { color: look.inkSoft, lineHeight: 19 })}>
              {standingOf(plan, progress, today)}
            </Text>
          </View>
          {isJudged ? (
            <OutcomeChip outcome={outcome} />
          ) : pct === null ? (
            open && <Icon name="chevron-forward" size={17} color={look.inkFaint} />
          ) : (
            <Text style={face(look, 'bold', 16, { lineHeight: 21 })}>{pct}%</Text>
          )}
        </View>
        {pct !== null && <ProgressBar pct={pct} />}
      </PressableScale>
      {!outcome &&
        leads(plan) &&
        hasEnded(plan, today) &&
        (judging ? (
          <ChipRow>
            {PLAN_OUTCOMES.map((one) => (
              <Chip
                key={one}
                icon={OUTCOME_LOOK[one].icon}
                label={OUTCOME_LOOK[one].label}
                disabled={action.busy !== null}
                onPress={() => onOutcome(one)}
              />
            ))}
          </ChipRow>
        ) : (
          <LinkText label="How did this go?" onPress={onJudge} />
        ))}
    </Card>
  )
}

function NoneYet() {
  const look = useNotebook()
  return (
    <Card style={styles.none}>
      <Icon name="calendar-outline" size={22} color={look.inkFaint} />
      <View style={styles.words}>
        <Text style={face(look, 'semibold', 15.5, { lineHeight: 21 })}>No plans aimed here yet</Text>
        <Soft text="Give this team goal a 30, 60 or 90 day attempt. Its habits and tasks will fill the progress above." />
      </View>
    </Card>
  )
}

const withPlan = <T extends { plans: Plan[] }>(now: T, id: string, part: Partial<Plan>): T => ({
  ...now,
  plans: now.plans.map((plan) => (plan.id === id ? { ...plan, ...part } : plan)),
})

const styles = StyleSheet.create({
  section: { marginBottom: 14 },
  about: { marginBottom: 14 },
  card: { gap: 10 },
  head: { flexDirection: 'row', alignItems: 'center', gap: 12 },
  words: { flex: 1, gap: 2 },
  row: { flexDirection: 'row', flexWrap: 'wrap', gap: 10 },
  choices: { marginTop: 12 },
  none: { flexDirection: 'row', gap: 12 },
})
