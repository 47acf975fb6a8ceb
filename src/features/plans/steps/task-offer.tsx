import { useRef, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { ask } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { changed } from '@/core/data/changed'
import { noteCompletion } from '@/features/teams/activity-words'
import { setTaskStatus } from '@/features/teams/task-store'
import type { WeekStep } from '@/features/week-steps/step-rules'
import { Gliding } from '@/ui/motion-kit'
import { LinkText, Soft, useAction } from '@/ui/screen-kit'

type Step = Pick<WeekStep, 'id' | 'teamTaskId' | 'visionId'>

async function isOpenTask(taskId: string): Promise<boolean> {
  const task = await ask(backend.from('team_tasks').select('status').eq('id', taskId).maybeSingle())
  return task.state === 'ready' && task.value !== null && task.value.status !== 'done'
}

/** Offers to finish a team's task on its board too, once the week's step that carries it out is done. */
export function useTaskOffer() {
  const action = useAction()
  const [step, setStep] = useState<Step | null>(null)
  const newest = useRef<string | null>(null)

  return {
    /** The step below which the offer stands. */
    stepId: step?.id ?? null,
    busy: action.busy !== null,
    error: action.error,
    clear: () => {
      newest.current = null
      setStep(null)
      action.say(null)
    },
    /** For a step that has just been ticked. */
    follow: async (done: Step) => {
      if (!done.teamTaskId || !done.visionId) return
      newest.current = done.id
      if ((await isOpenTask(done.teamTaskId)) && newest.current === done.id) setStep(done)
    },
    yes: async () => {
      const { teamTaskId, visionId } = step ?? {}
      if (!teamTaskId || !visionId) return
      await action.run('board', () => setTaskStatus(teamTaskId, 'done'), {
        failed: "That didn't reach the board. Try again from the task.",
        after: () => {
          noteCompletion(visionId)
          // The goal's page shows its own writes to the board, and loads those of others with the goal.
          changed('team_visions')
        },
      })
      setStep(null)
    },
    no: () => setStep(null),
  }
}

export function TaskOffer({ offer }: { offer: ReturnType<typeof useTaskOffer> }) {
  return (
    <Gliding style={styles.offer}>
      <Soft text="Also move it to Done on the board?" />
      <View style={styles.answers}>
        <LinkText label="Yes" spoken="Yes, move it to Done" disabled={offer.busy} onPress={offer.yes} />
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
