import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { useLoad } from '@/core/data/use-load'
import { face, kicker, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { changePlan } from '@/features/plan-rows/plan-writes'
import { loadMyVisions, type VisionLink } from '@/features/plan-rows/visions'
import { Card, Chip } from '@/ui/notebook-kit'
import { ErrorLine, LinkText, ScrollRow, useAction } from '@/ui/screen-kit'
import { LoadError } from '@/ui/states'
import { NOT_SAVED } from './not-saved'
import type { ShownPage } from './use-plan-page'

/** The person's team goals, for the page to ask for with everything else. */
export const useMyGoals = (uid: string) =>
  useLoad(uid ? `visions:${uid}` : null, () => loadMyVisions(uid), [], 'my-visions')

type Props = { state: ShownPage; goals: ReturnType<typeof useMyGoals> }

/** Which team goal the plan is an attempt at. */
export function GoalCard({ state, goals }: Props) {
  const look = useNotebook()
  const action = useAction({ form: `plan goal ${state.page.plan.id}` })
  const [open, setOpen] = useState(false)
  const { plan, goalTitle } = state.page
  const choices =
    goals.data?.state === 'ready'
      ? goals.data.value.filter(({ id, completedAt }) => !completedAt || id === plan.visionId)
      : []
  if (goals.failed && choices.length === 0) return <LoadError compact onRetry={goals.reload} />
  if (!plan.visionId && choices.length === 0) return null

  const put = (goal: Pick<VisionLink, 'title'> & { id: string | null }) =>
    state.show((now) => ({ plan: { ...now.plan, visionId: goal.id }, goalTitle: goal.title || null }))
  const choose = async (goal: VisionLink | null) => {
    const id = goal?.id ?? null
    if (action.busy) return
    if (id === plan.visionId) {
      setOpen(false)
      return
    }
    const before = { id: plan.visionId, title: goalTitle ?? '' }
    put({ id, title: goal?.title ?? '' })
    const save = () => changePlan(plan.id, { vision_id: id })
    if (!(await action.run('goal', save, { failed: NOT_SAVED, close: () => setOpen(false) }))) put(before)
  }
  return (
    <Card>
      <View style={styles.head}>
        <View style={styles.words}>
          <Text role="heading" aria-level={2} style={kicker(look)}>
            Part of a team goal
          </Text>
          <Text
            numberOfLines={2}
            style={face(look, 'semibold', 16, { lineHeight: 21, color: plan.visionId ? look.ink : look.inkFaint })}
          >
            {plan.visionId ? (goalTitle ?? 'A team goal') : 'Standalone plan'}
          </Text>
        </View>
        <LinkText
          label={open ? 'Done' : 'Change'}
          spoken={open ? undefined : 'Change the team goal'}
          disabled={action.busy !== null}
          onPress={() => {
            action.say(null)
            setOpen(!open)
          }}
        />
      </View>
      {open && (
        <View style={styles.choices}>
          <ScrollRow label="Team goal" chosen={choices.findIndex(({ id }) => id === plan.visionId) + 1}>
            {[null, ...choices].map((goal) => (
              <Chip
                key={goal?.id ?? 'none'}
                oneLine
                label={goal?.title ?? 'Standalone'}
                selected={(goal?.id ?? null) === plan.visionId}
                disabled={action.busy !== null}
                onPress={() => choose(goal)}
                style={styles.choice}
              />
            ))}
          </ScrollRow>
        </View>
      )}
      <ErrorLine text={action.error} />
    </Card>
  )
}

const styles = StyleSheet.create({
  head: { flexDirection: 'row', alignItems: 'center', gap: 12 },
  words: { flex: 1, gap: 4 },
  choices: { marginTop: 10 },
  choice: { maxWidth: 220 },
})
