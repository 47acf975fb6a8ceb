import { type Href, router } from 'expo-router'
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { useDraft } from '@/core/data/use-draft'
import { uuidv4 } from '@/core/ids'
import { face, kicker, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { OUTCOME_LOOK, PLAN_OUTCOMES, type PlanOutcome } from '@/features/growth/plan-looks'
import { deletePlan, startAgainFromHere } from '@/features/growth/plan-writes'
import { warn } from '@/ui/haptics'
import { finishMoment } from '@/ui/motion-kit'
import { Card, Chip, PrintedButton, QuietButton } from '@/ui/notebook-kit'
import { ChipRow, Dialog, ErrorLine, goBack, SectionLabel, Soft, TextBox, useAction } from '@/ui/screen-kit'
import { OutcomeChip } from '../plan-chips'
import { notSaved } from './not-saved'
import { finishPlan } from './page-store'
import type { ShownPage } from './use-plan-page'

const MAX_REFLECTION = 5000
const MIN_REFLECTION = 10

/** Ends the plan, or deletes it. */
export function PlanEnds({ state }: { state: ShownPage }) {
  const action = useAction()
  const [asking, setAsking] = useState<'finish' | 'delete' | null>(null)
  const { status, canEdit, isOwner } = state
  const canFinish = canEdit && (status === 'active' || status === 'overdue')
  const ask = (what: 'finish' | 'delete') => {
    action.say(null)
    setAsking(what)
  }
  const close = () => setAsking(null)
  if (!canFinish && !isOwner) return null
  return (
    <View style={styles.buttons}>
      {canFinish && (
        <PrintedButton
          icon="checkmark-circle-outline"
          label="Mark complete"
          onPress={() => ask('finish')}
          style={styles.button}
        />
      )}
      {isOwner && (
        <QuietButton
          icon="trash-outline"
          tone="danger"
          label="Delete plan"
          onPress={() => {
            warn()
            ask('delete')
          }}
          style={canFinish && styles.button}
        />
      )}
      <FinishDialog state={state} visible={asking === 'finish'} action={action} onClose={close} />
      <Dialog
        visible={asking === 'delete'}
        onClose={close}
        title="Delete this plan?"
        text="This removes all tasks and can't be undone."
        error={action.error}
        danger
        action="Delete"
        busy={action.busy === 'delete'}
        onAction={() =>
          void action.run('delete', () => deletePlan(state.page.plan.id), {
            failed: "Couldn't delete the plan. Check your connection and try again.",
            after: () => {
              close()
              goBack('/plans')
            },
          })
        }
      />
    </View>
  )
}

type FinishProps = {
  state: ShownPage
  visible: boolean
  action: ReturnType<typeof useAction>
  onClose: () => void
}

const NOTHING: { reflection: string; outcome: PlanOutcome | null } = { reflection: '', outcome: null }

function FinishDialog({ state, visible, action, onClose }: FinishProps) {
  const look = useNotebook()
  const { plan } = state.page
  const draft = useDraft(`wendlow:plan-finish:draft:${state.uid}:${plan.id}`, NOTHING)
  const { reflection, outcome } = draft.value

  const finish = () => {
    const words = reflection.trim()
    if (words.length < MIN_REFLECTION) {
      warn()
      return action.say('Write a few sentences about how it went.')
    }
    const completedAt = new Date().toISOString()
    void action.run(
      'finish',
      async () => {
        const saved = await finishPlan(plan.id, words, outcome, completedAt)
        return saved.state === 'ready' ? null : notSaved(saved.state === 'failed' ? saved : null)
      },
      {
        after: async () => {
          onClose()
          state.showPlan({ completedAt, reflection: words, outcome: outcome ?? plan.outcome })
          const letGo = outcome === 'abandoned' || outcome === 'flopped'
          void finishMoment.show({
            kind: letGo ? 'letgo' : 'finished',
            id: `plan:${plan.id}`,
            title: plan.title,
            sub: letGo ? 'It stays in Completed. You can start it again from its page.' : undefined,
          })
          await draft.drop()
        },
      },
    )
  }
  return (
    <Dialog
      visible={visible}
      onClose={onClose}
      title="Mark plan complete"
      text="Write a short reflection: what worked, what you learned, what you'd do differently."
      error={action.error}
      action="Complete"
      busy={action.busy === 'finish'}
      onAction={finish}
    >
      <TextBox
        multiline
        placeholder="What went well? What was hard? What would you change?"
        value={reflection}
        maxLength={MAX_REFLECTION}
        onChangeText={(text) => {
          action.say(null)
          draft.change({ reflection: text })
        }}
        style={styles.reflection}
      />
      <Text style={[kicker(look), styles.how]}>How did it go? (optional)</Text>
      <ChipRow>
        {PLAN_OUTCOMES.map((one) => (
          <Chip
            key={one}
            icon={OUTCOME_LOOK[one].icon}
            label={OUTCOME_LOOK[one].label}
            selected={outcome === one}
            onPress={() => draft.change({ outcome: outcome === one ? null : one })}
          />
        ))}
      </ChipRow>
    </Dialog>
  )
}

/** How a finished plan went, and the way to begin it anew. */
export function Reflection({ state }: { state: ShownPage }) {
  const look = useNotebook()
  const action = useAction()
  // One id until it has answered: pressed again after a lost answer it makes no second plan.
  const [newId] = useState(uuidv4)
  const { plan } = state.page
  if (!plan.completedAt || !plan.reflection) return null
  return (
    <>
      <SectionLabel text="Your reflection" />
      <Card style={styles.card}>
        <OutcomeChip outcome={plan.outcome} />
        <Text selectable style={face(look, 'regular', 15.5, { lineHeight: 23 })}>
          {plan.reflection}
        </Text>
      </Card>
      {plan.ownerId === state.uid && (
        <View style={styles.again}>
          <QuietButton
            icon="refresh"
            label={action.busy ? 'Starting again' : 'Start again from here'}
            disabled={action.busy !== null}
            onPress={() =>
              void action.run('again', () => startAgainFromHere(plan.id, newId, state.today), {
                failed: "Couldn't start it again. Check your connection and try again.",
                after: () => router.replace(`/plan/${newId}` as Href),
              })
            }
          />
          <Soft size={13} text="A new attempt from today with the same days. This one stays as it is." />
          <ErrorLine text={action.error} />
        </View>
      )}
    </>
  )
}

const styles = StyleSheet.create({
  buttons: { flexDirection: 'row', flexWrap: 'wrap', gap: 10, marginBottom: 14 },
  button: { flexGrow: 1, flexBasis: 140 },
  reflection: { minHeight: 110 },
  how: { marginTop: 8 },
  card: { gap: 10 },
  again: { gap: 8, marginBottom: 14 },
})
