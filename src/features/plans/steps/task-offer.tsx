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
  const [offers, setOffers] = useState<readonly Offered[]>([])
  /** The last press on each step. */
  const newest = useRef(new Map<string, object>())
  const end = (offer: Offered) => setOffers((now) => now.filter((one) => one !== offer))

  return {
    /** What stands below a step. */
    of: (stepId: string) => offers.find(({ id }) => id === stepId) ?? null,
    busy: action.busy !== null,
    error: action.error,
    /** That of one step, or all. */
    clear: (stepId?: string) => {
      if (stepId) newest.current.delete(stepId)
      else newest.current.clear()
      setOffers((now) => now.filter(({ id }) => stepId && id !== stepId))
      action.say(null)
    },
    /** For a step that has just been ticked, or taken back. */
    follow: async ({ id, body, teamTaskId, visionId }: Step, done: boolean) => {
      if (!teamTaskId || !visionId) return
      const press = {}
      newest.current.set(id, press)
      const task = await loadTask(teamTaskId)
      if (!task || (task.status === 'done') === done || newest.current.get(id) !== press) return
      const title = cleanBody(task.title) === body ? null : excerpt(task.title, 60)
      setOffers((now) => [...now.filter((one) => one.id !== id), { id, teamTaskId, visionId, done, title }])
    },
    yes: async (offer: Offered) => {
      const { teamTaskId, visionId, done } = offer
      if (!teamTaskId || !visionId) return
      await action.run('board', () => setTaskStatus(teamTaskId, done ? 'done' : 'not_started'), {
        failed: "That didn't reach the board. Try again from the task.",
        after: () => {
          if (done) noteCompletion(visionId)
          // The goal's page shows its own writes to the board, and loads those of others with the goal.
          changed('team_visions')
        },
      })
      end(offer)
    },
    no: end,
  }
}

type Props = { offers: ReturnType<typeof useTaskOffer>; stepId: string }

export function TaskOffer({ offers, stepId }: Props) {
  const offer = offers.of(stepId)
  if (!offer) return null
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
          disabled={offers.busy}
          onPress={() => void offers.yes(offer)}
        />
        <LinkText
          label="Not now"
          spoken="Not now, leave it on the board"
          tone="quiet"
          disabled={offers.busy}
          onPress={() => offers.no(offer)}
        />
      </View>
    </Gliding>
  )
}

const styles = StyleSheet.create({
  offer: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', columnGap: 18, rowGap: 8, paddingBottom: 8 },
  answers: { flexDirection: 'row', gap: 18 },
})
