import { Fragment, type ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { tap } from '@/ui/haptics'
import { Icon } from '@/ui/icon'
import { Rule } from '@/ui/notebook-kit'
import { Pressable } from '@/ui/pressable'
import { go, Soft } from '@/ui/screen-kit'
import { RoutineMark } from '../marks'
import type { Routine } from '../routine-rules'

type Props = {
  routines: readonly Routine[]
  /** Said at the end of a row. */
  right?: (routine: Routine) => string
  /** Said under the name. */
  below?: (routine: Routine) => string
  /** Stands at the end in place of the arrow. */
  action?: (routine: Routine) => ReactNode
}

/** Routines that aren't asked for today, as rows that open them. */
export function RoutineRows({ routines, right, below, action }: Props) {
  const look = useNotebook()
  return routines.map((routine, place) => (
    <Fragment key={routine.id}>
      {place > 0 && <Rule />}
      <View style={styles.row}>
        <Pressable
          role="button"
          hitSlop={{ top: 10, bottom: 10, left: 8 }}
          onPress={() => {
            tap()
            go(`/routine-run?id=${routine.id}`)
          }}
          style={({ pressed }) => [styles.row, styles.fills, pressed && styles.pressed]}
        >
          <RoutineMark emoji={routine.emoji} size={16} />
          <View style={styles.fills}>
            <Text numberOfLines={1} style={face(look, 'semibold', 15, { lineHeight: 21 })}>
              {routine.name}
            </Text>
            {below && <Soft text={below(routine)} style={styles.small} />}
          </View>
          {right && <Soft text={right(routine)} style={styles.small} />}
          {!action && <Icon name="chevron-forward" size={15} color={look.inkFaint} />}
        </Pressable>
        {action?.(routine)}
      </View>
    </Fragment>
  ))
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: 10, borderRadius: 6 },
  fills: { flex: 1 },
  pressed: { opacity: 0.7 },
  small: { fontSize: 13, lineHeight: 18 },
})
