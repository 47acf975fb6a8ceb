import { StyleSheet, View } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { isOpen } from '@/features/week-steps/step-rules'
import { Icon } from '@/ui/icon'
import { Gliding } from '@/ui/motion-kit'
import { QuietButton } from '@/ui/notebook-kit'
import { ErrorLine, LinkText, Soft } from '@/ui/screen-kit'
import type { useTaskWeek } from '../use-task-week'
import type { Shown } from './use-task-page'

export type TaskWeek = ReturnType<typeof useTaskWeek>

/** Brings a task that one holds into one's own week, and once it is done, offers to tick the step too. */
export function WeekLink({ shown: { uid, page }, week }: { shown: Shown; week: TaskWeek }) {
  const look = useNotebook()
  const { task } = page
  const step = week.stepOf(task.id)
  const canAdd = week.ready && task.status !== 'done' && task.assignees.includes(uid)
  return (
    <>
      {canAdd && !step && (
        <QuietButton
          label="Add to my week"
          icon="calendar-outline"
          loading={week.busy === task.id}
          onPress={() => void week.add(task)}
          style={styles.add}
        />
      )}
      {canAdd && step && isOpen(step) && (
        <View accessible aria-label="This task is in your week" style={styles.inWeek}>
          <Icon name="checkmark-circle" size={17} color={look.green} />
          <Text aria-hidden style={face(look, 'medium', 14, { lineHeight: 20 })}>
            In this week's steps
          </Text>
        </View>
      )}
      {week.offer && (
        <Gliding style={[styles.offer, { backgroundColor: look.raised }]}>
          <Soft text="This is one of this week's steps. Tick your step too?" />
          <View style={styles.answers}>
            <LinkText
              label="Yes"
              spoken="Tick your step too"
              disabled={!!week.busy}
              onPress={() => void week.tickToo()}
            />
            <LinkText label="Not now" spoken="Not now, leave the step open" tone="quiet" onPress={week.notNow} />
          </View>
        </Gliding>
      )}
      <ErrorLine text={week.errorOf(task.id) ?? week.offerError} />
    </>
  )
}

const styles = StyleSheet.create({
  add: { alignSelf: 'flex-start' },
  inWeek: { flexDirection: 'row', alignItems: 'center', gap: 7 },
  offer: { padding: 13, borderRadius: 13, gap: 9 },
  answers: { flexDirection: 'row', gap: 22 },
})
