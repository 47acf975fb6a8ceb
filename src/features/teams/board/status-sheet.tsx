import { StyleSheet, View } from 'react-native'
import { face, kicker, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { select } from '@/ui/haptics'
import { Sheet } from '@/ui/motion-kit'
import { Rule } from '@/ui/notebook-kit'
import { Pressable } from '@/ui/pressable'
import { SheetTitle, Soft } from '@/ui/screen-kit'
import { STATUS_LABEL, STATUSES, type TaskStatus } from '../task-rules'
import { StatusBox } from './status-box'

const HINT: Record<TaskStatus, string> = {
  not_started: 'Not started yet',
  in_progress: 'Someone is on it',
  done: 'Finished',
  blocked: 'Waiting on something',
}

type Props = {
  visible: boolean
  /** The task's. */
  title: string
  current: TaskStatus
  onPick: (status: TaskStatus) => void
  onClose: () => void
}

/** Moves a task to another column. */
export function StatusSheet({ visible, title, current, onPick, onClose }: Props) {
  const look = useNotebook()
  return (
    <Sheet visible={visible} onClose={onClose} label={`Move ${title}`}>
      <Text style={[kicker(look), styles.kicker]}>Move to</Text>
      <SheetTitle text={title} />
      <View style={styles.rows}>
        {STATUSES.map((status, place) => {
          const isNow = status === current
          return (
            <View key={status}>
              {place > 0 && <Rule />}
              <Pressable
                role="button"
                aria-label={`${isNow ? `${title}, where it is now` : `Move to ${STATUS_LABEL[status]}`}. ${HINT[status]}`}
                onPress={() => {
                  select()
                  if (isNow) onClose()
                  else onPick(status)
                }}
                style={({ pressed }) => [styles.row, pressed && styles.pressed]}
              >
                <StatusBox status={status} size={34} />
                <View style={styles.words}>
                  <Text style={face(look, isNow ? 'bold' : 'medium', 15.5, { lineHeight: 21 })}>
                    {STATUS_LABEL[status]}
                  </Text>
                  <Soft size={13} text={HINT[status]} />
                </View>
                {isNow && <Text style={face(look, 'semibold', 13, { color: look.inkSoft })}>Now</Text>}
              </Pressable>
            </View>
          )
        })}
      </View>
    </Sheet>
  )
}

const styles = StyleSheet.create({
  kicker: { marginBottom: 4 },
  rows: { marginTop: 14 },
  row: { flexDirection: 'row', alignItems: 'center', gap: 12, minHeight: 44 },
  words: { flex: 1 },
  pressed: { opacity: 0.6 },
})
