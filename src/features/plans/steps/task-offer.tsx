import { useRef, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { excerpt, within } from '@/core/cut-text'
import { ask } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { changed } from '@/core/data/changed'
import { noteCompletion } from '@/features/teams/activity-words'
import { setTaskStatus } from '@/features/teams/task-store'
import { cleanBody, type WeekStep } from '@/features/week-steps/step-rules'
import { Gliding } from '@/ui/motion-kit'
import { LinkText, Soft, useAction } from '@/ui/screen-kit'

type Step = Pick<WeekStep, 'id' | 'body' | 'teamTaskId' | 'visionId'>
type Offered = Pick<Step, 'id' | 'teamTaskId' | 'visionId'> & {
  done: boolean
  /** The task's title, where the step says something else. */
  title: string | null
}

/** A task as it stands on its board; null where that can't be told. */
async function loadTask(taskId: string) {
  const task = await ask(backend.from('team_tasks').select('title, status').eq('id', taskId).maybeSingle())
  return task.state === 'ready' ? task.value : null
}

/**
 * Offers to finish a team's task on its board too, once the week's step that carries it out is done, and to open it again when
 * the step is taken back.
 */
export function useTaskOffer() {
  const action = useAction()
  const [step, setStep] = useState<Offered | null>(null)
  const newest = useRef<string | null>(null)

  return {
    /** The step below which the offer stands. */
    stepId: step?.id ?? null,
    /** Whether the task would be done, or open again. */
    done: step?.done ?? true,
    title: step?.title ?? null,
    busy: action.busy !== null,
    error: action.error,
    clear: () => {
      newest.current = null
      setStep(null)
      action.say(null)
    },
    /** For a step that has just been ticked, or taken back. */
    follow: async ({ id, body, teamTaskId, visionId }: Step, done: boolean) => {
      if (!teamTaskId || !visionId) return
      newest.current = id
      const task = await loadTask(teamTaskId)
      if (!task || (task.status === 'done') === done || newest.current !== id) return
      setStep({
        id,
        teamTaskId,
        visionId,
        done,
        title: cleanBody(task.title) === body ? null : excerpt(task.title, 60),
      })
    },
    yes: async () => {
      const { teamTaskId, visionId, done } = step ?? {}
      if (!teamTaskId || !visionId) return
      await action.run('board', () => setTaskStatus(teamTaskId, done ? 'done' : 'not_started'), {
        failed: "That didn't reach the board. Try again from the task.",
        after: () => {
          if (done) noteCompletion(visionId)
          // The goal's page shows its own writes to the board, and loads those of others with the goal.
          changed('team_visions')
        },
      })
      // By now it may stand below another one.
      setStep((now) => (now === step ? null : now))
    },
    no: () => setStep(null),
  }
}

export function TaskOffer({ offer }: { offer: ReturnType<typeof useTaskOffer> }) {
  const task = offer.title && `“${within(offer.title)}”`
  return (
    <Gliding style={styles.offer}>
      <Soft
        text={
          offer.done
            ? `Also move ${task ?? 'it'} to Done on the board?`
            : `Also open ${task ?? 'its task'} on the board again?`
        }
      />
      <View style={styles.answers}>
        <LinkText
          label="Yes"
          spoken={offer.done ? 'Yes, move it to Done' : 'Yes, open it again'}
          disabled={offer.busy}
          onPress={offer.yes}
        />
        <LinkText
          label="Not now"
          spoken="Not now, leave it on the board"
          tone="quiet"
          disabled={offer.busy}
          onPress={offer.no}
        />
      </View>
    </Gliding>
  )
}

const styles = StyleSheet.create({
  offer: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', columnGap: 18, rowGap: 8, paddingBottom: 8 },
  answers: { flexDirection: 'row', gap: 18 },
})
