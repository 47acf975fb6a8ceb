import { StyleSheet, View } from 'react-native'
import { dateNear } from '@/core/date-words'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { tap } from '@/ui/haptics'
import { Icon } from '@/ui/icon'
import { Card } from '@/ui/notebook-kit'
import { Pressable } from '@/ui/pressable'
import { DayTasks, type TaskActions } from './day-tasks'
import type { PlanTask } from './page-store'

/** One day of a plan, as the list holds it. */
export type DayRow = {
  id: string
  day: number
  date: string
  isCurrent: boolean
  open: boolean
  tasks: PlanTask[]
}

type Props = {
  planId: string
  row: DayRow
  today: string
  canEdit: boolean
  canTick: boolean
  errorOf: (taskId: string) => string | null
  actions: TaskActions
  onOpen: (day: number, open: boolean) => void
}

export function DayBlock({ planId, row, today, canEdit, canTick, errorOf, actions, onOpen }: Props) {
  const look = useNotebook()
  const { day, date, isCurrent, open, tasks } = row
  const done = tasks.filter((task) => task.done).length
  const complete = tasks.length > 0 && done === tasks.length
  const edge = isCurrent ? look.amber : look.line
  return (
    <Card style={[styles.card, { borderColor: edge }]}>
      <Pressable
        role="button"
        aria-expanded={open}
        onPress={() => {
          tap()
          onOpen(day, !open)
        }}
        style={({ pressed }) => [styles.head, pressed && styles.pressed]}
      >
        <View
          style={[
            styles.number,
            { borderColor: isCurrent ? look.amber : complete ? look.ink : look.lineStrong },
            complete && { backgroundColor: look.ink },
          ]}
        >
          {complete ? (
            <Icon name="checkmark" size={17} color={look.page} />
          ) : (
            <Text style={face(look, 'bold', 13, styles.tight)}>{day}</Text>
          )}
        </View>
        <View style={styles.words}>
          <Text style={face(look, 'semibold', 15, { lineHeight: 20 })}>
            Day {day}
            {isCurrent && ' · Today'}
          </Text>
          <Text style={face(look, 'regular', 13, { lineHeight: 17, color: look.inkSoft })}>
            {dateNear(date, today)}
          </Text>
        </View>
        {tasks.length > 0 && (
          <Text
            aria-label={`${done} of ${tasks.length} done`}
            style={face(look, 'medium', 13, { lineHeight: 17, color: look.inkSoft, fontVariant: ['tabular-nums'] })}
          >
            {done}/{tasks.length}
          </Text>
        )}
        <Icon name={open ? 'chevron-up' : 'chevron-down'} size={16} color={look.inkFaint} />
      </Pressable>
      {open && (
        <View style={styles.body}>
          <DayTasks
            planId={planId}
            place={`day ${day}`}
            day={day}
            tasks={tasks}
            canEdit={canEdit}
            canTick={canTick}
            errorOf={errorOf}
            actions={actions}
          />
        </View>
      )}
    </Card>
  )
}

const styles = StyleSheet.create({
  card: { padding: 0, marginBottom: 8 },
  head: { flexDirection: 'row', alignItems: 'center', gap: 12, minHeight: 56, padding: 12, borderRadius: 18 },
  pressed: { opacity: 0.6 },
  number: { width: 34, height: 34, alignItems: 'center', justifyContent: 'center', borderWidth: 1.5, borderRadius: 17 },
  tight: { lineHeight: 17, fontVariant: ['tabular-nums'] },
  words: { flex: 1 },
  body: { paddingTop: 8, paddingHorizontal: 14, paddingBottom: 14 },
})
