import { type Href, router } from 'expo-router'
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { useDraft } from '@/core/data/use-draft'
import { face, kicker, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { OUTCOME_LOOK, PLAN_OUTCOMES, type PlanOutcome } from '@/features/plan-rows/plan-looks'
import { deletePlan, startAgainFromHere } from '@/features/plan-rows/plan-writes'
import { warn } from '@/ui/haptics'
import { finishMoment, toast } from '@/ui/motion-kit'
import { Card, Chip, PrintedButton, QuietButton } from '@/ui/notebook-kit'
import { ChipRow, Dialog, ErrorLine, goBack, SectionLabel, Soft, TextBox, useAction } from '@/ui/screen-kit'
import { OutcomeChip } from '../plan-chips'
import { notSaved } from './not-saved'
import { finishPlan, momentOfEnd, type PlanEnd } from './page-store'
import type { ShownPage } from './use-plan-page'

const MAX_REFLECTION = 5000
const MIN_REFLECTION = 10

/** Ends the plan, or deletes it. */
export function PlanEnds({ state }: { state: ShownPage }) {
  const finishing = useAction({ form: finishKey(state) })
  const deleting = useAction()
  const [asking, setAsking] = useState<'finish' | 'delete' | null>(null)
  const draft = useFinishDraft(state)
  const { status, canEdit, isOwner } = state
  const typed = draft.value.reflection.trim()
  // Another has finished the plan before these words were sent.
  const isLate = canEdit && status === 'completed' && typed !== '' && !state.page.plan.reflection?.includes(typed)
  const canFinish = isLate || (canEdit && (status === 'active' || status === 'overdue'))
  const close = (what: 'finish' | 'delete') => () => {
    ;(what === 'finish' ? finishing : deleting).say(null)
    setAsking((now) => (now === what ? null : now))
  }
  if (!canFinish && !isOwner && !asking) return null
  return (
    <View style={styles.buttons}>
      {canFinish && (
        <PrintedButton
          icon="checkmark-circle-outline"
          label={isLate ? 'Add what you wrote' : 'Mark complete'}
          onPress={() => setAsking('finish')}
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
            setAsking('delete')
          }}
          style={canFinish && styles.button}
        />
      )}
      <FinishDialog
        state={state}
        draft={draft}
        visible={asking === 'finish'}
        action={finishing}
        onClose={close('finish')}
      />
      <Dialog
        visible={asking === 'delete'}
        onClose={close('delete')}
        title="Delete this plan?"
        text={deletionWords(state.page.members.length - 1)}
        error={deleting.error}
        danger
        action="Delete"
        busy={deleting.busy !== null}
        onAction={() =>
          void deleting.run('delete', () => deletePlan(state.page.plan.id), {
            failed: "Couldn't delete the plan. Check your connection and try again.",
            close: close('delete'),
            leave: () => goBack('/plans'),
          })
        }
      />
    </View>
  )
}

/** What goes, and what stays with the others in the plan. */
const deletionWords = (others: number): string => {
  const what = "This removes all tasks and can't be undone. What you ticked and noted there goes from your days, too."
  if (others < 1) return what
  const who = others === 1 ? 'Somebody else is' : `${others} others are`
  return `${what} ${who} in it too: what they ticked and noted stays in their days.`
}

const NOTHING: { reflection: string; outcome: PlanOutcome | null; at: string | null } = {
  reflection: '',
  outcome: null,
  at: null,
}

export const finishKey = ({ uid, planId }: Pick<ShownPage, 'uid' | 'planId'>) =>
  `wendlow:plan-finish:draft:${uid}:${planId}`
/** With the moment at which it was last sent. */
const useFinishDraft = (state: ShownPage) => useDraft(finishKey(state), NOTHING)

type FinishProps = {
  state: ShownPage
  draft: ReturnType<typeof useFinishDraft>
  visible: boolean
  action: ReturnType<typeof useAction>
  onClose: () => void
}

function FinishDialog({ state, draft, visible, action, onClose }: FinishProps) {
  const look = useNotebook()
  const { plan } = state.page
  const { reflection, outcome } = draft.value
  const isOver = state.status === 'completed'

  const finish = () => {
    const words = reflection.trim()
    if (words.length < MIN_REFLECTION) {
      warn()
      return action.say('Write a few sentences about how it went.')
    }
    let end: PlanEnd | null = null
    const letGo = outcome === 'abandoned' || outcome === 'flopped'
    void action.run(
      'finish',
      async () => {
        const at = await momentOfEnd(plan.id, draft.value.at)
        if (at.state !== 'ready') return notSaved(at)
        draft.change({ at: at.value })
        const saved = await finishPlan(plan.id, words, outcome, at.value)
        if (saved.state !== 'ready') return notSaved(saved)
        end = saved.value
        return null
      },
      {
        after: () => {
          void draft.drop()
          if (!end) return
          const { late, ...ended } = end
          state.showPlan({ ...ended, outcome: (late && plan.outcome) || outcome || plan.outcome })
          if (late)
            toast.show({ text: 'Somebody finished this plan before you. Your words stand below theirs.', ms: 6000 })
        },
        close: onClose,
        open: () => {
          if (end?.late) return
          void finishMoment.show({
            kind: letGo ? 'letgo' : 'finished',
            id: `plan:${plan.id}`,
            title: plan.title,
            sub: letGo ? 'It stays in Completed. You can start it again from its page.' : undefined,
          })
        },
      },
    )
  }
  return (
    <Dialog
      visible={visible}
      onClose={onClose}
      title={isOver ? 'Add what you wrote' : 'Mark plan complete'}
      text={
        isOver
          ? 'This plan is finished already. Your words will stand below those that are there.'
          : "Write a short reflection: what worked, what you learned, what you'd do differently."
      }
      error={action.error}
      action={isOver ? 'Add' : 'Complete'}
      busy={action.busy !== null}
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
      {!isOver && (
        <>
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
        </>
      )}
    </Dialog>
  )
}

const NO_WORDS = {}

/** How a finished plan went, and the way to begin it anew. */
export function Reflection({ state }: { state: ShownPage }) {
  const look = useNotebook()
  const { plan } = state.page
  const key = `wendlow:plan-again:draft:${state.uid}:${plan.id}`
  const action = useAction({ form: key })
  // Its id is the phone's until it has answered: pressed again after a lost answer, also on another day, it makes no second plan.
  const again = useDraft(key, NO_WORDS)
  if (!plan.completedAt || !plan.reflection) return null
  return (
    <>
      <SectionLabel text={state.canEdit ? 'Your reflection' : 'Reflection'} />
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
            disabled={action.busy !== null || !again.ready}
            onPress={() => {
              const newId = again.idFor()
              void action.run('again', () => startAgainFromHere(plan.id, newId, state.today), {
                failed: "Couldn't start it again. Check your connection and try again.",
                after: () => again.drop(),
                leave: () => router.replace(`/plan/${newId}` as Href),
              })
            }}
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
  button: { flexGrow: 1 },
  reflection: { minHeight: 110 },
  how: { marginTop: 8 },
  card: { gap: 10 },
  again: { gap: 8, marginBottom: 14 },
})
