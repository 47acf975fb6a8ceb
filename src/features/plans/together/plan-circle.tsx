import { useState } from 'react'
import { ActivityIndicator, StyleSheet, View } from 'react-native'
import { withValue } from '@/core/data/answer'
import { changed } from '@/core/data/changed'
import { useLoad } from '@/core/data/use-load'
import { face, kicker, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { useUserId } from '@/core/session/session'
import { warn } from '@/ui/haptics'
import { Card, Chip } from '@/ui/notebook-kit'
import { ErrorLine, goBack, LinkText, ScrollRow, Soft, useAction } from '@/ui/screen-kit'
import { confirmAction } from '@/ui/states'
import { leavePlan, loadPlanCircles, setPlanCircle } from './circle-plans-store'

type Props = {
  planId: string
  /** The owner or a co-lead. */
  canEdit: boolean
  isOwner: boolean
  /** Neither finished nor past its end. */
  running: boolean
}

/** For a plan's members: the circle that it is offered to, and the way out. */
export function PlanCircle({ planId, canEdit, isOwner, running }: Props) {
  const look = useNotebook()
  const uid = useUserId()
  const { data, change } = useLoad(`plan-circle:${uid}:${planId}`, () => loadPlanCircles(uid, planId), [
    'plans',
    'circles',
    'circle_members',
  ])
  const action = useAction({ form: `plan circle ${planId}` })
  const [choosing, setChoosing] = useState(false)
  if (data?.state !== 'ready') return null
  const { circleId, circles } = data.value
  const canChoose = canEdit && running && (circles.length > 0 || circleId !== null)
  // Whoever has joined can leave, also when the plan is offered to nobody any more.
  if (!circleId && !canChoose && isOwner) return null

  const known = circles.find(({ id }) => id === circleId)
  const circle = known?.name ?? 'a circle'
  const show = (id: string | null) => change((now) => withValue(now, (value) => ({ ...value, circleId: id })))

  const choose = async (id: string | null) => {
    if (action.busy) return
    if (id === circleId) return setChoosing(false)
    show(id)
    const saved = await action.run('circle', () => setPlanCircle(planId, id), { close: () => setChoosing(false) })
    if (saved) return
    // It may have arrived all the same, and then others see the plan.
    const now = await loadPlanCircles(uid, planId)
    if (now.state !== 'ready') return show(circleId)
    change(() => now)
    if (now.value.circleId !== id) return
    action.say(null)
    setChoosing(false)
    changed('plans')
  }
  const leave = () => {
    warn()
    action.say(null)
    const go = () => void action.run('leave', () => leavePlan(planId, uid), { leave: () => goBack('/plans') })
    confirmAction(
      'Leave this plan?',
      `Your ticks and check ins stay yours.${known && running ? ' You can join again while it runs.' : ''}`,
      'Leave',
      go,
    )
  }
  return (
    <Card style={styles.card}>
      <View style={styles.head}>
        <View style={styles.words}>
          <Text role="heading" aria-level={2} style={kicker(look)}>
            Together
          </Text>
          {(circleId || canChoose) && (
            <Text style={face(look, 'semibold', 16, { lineHeight: 22 })}>
              {circleId ? `Shared with ${circle}` : 'Do this with a circle'}
            </Text>
          )}
        </View>
        {action.busy && <ActivityIndicator size="small" color={look.inkSoft} />}
        {canChoose && (
          <LinkText
            label={choosing ? 'Done' : circleId ? 'Change' : 'Choose'}
            disabled={action.busy !== null}
            onPress={() => {
              action.say(null)
              setChoosing(!choosing)
            }}
          />
        )}
      </View>
      {canChoose && !circleId && !choosing && (
        <Soft text="People in the circle see this plan on their Plans screen and can join it. Their habits stay private." />
      )}
      {canChoose && choosing && (
        <ScrollRow label="Circle" chosen={circles.findIndex(({ id }) => id === circleId) + 1}>
          {[{ id: null, name: 'Just this plan' }, ...circles].map(({ id, name }) => (
            <Chip
              key={id ?? 'none'}
              oneLine
              label={name}
              selected={id === circleId}
              disabled={action.busy !== null}
              onPress={() => void choose(id)}
            />
          ))}
        </ScrollRow>
      )}
      {!isOwner && <LinkText tone="danger" label="Leave this plan" disabled={action.busy !== null} onPress={leave} />}
      <ErrorLine text={action.error} />
    </Card>
  )
}

const styles = StyleSheet.create({
  card: { gap: 12 },
  head: { flexDirection: 'row', alignItems: 'center', gap: 12 },
  words: { flex: 1, gap: 4 },
})
