import { StyleSheet, View } from 'react-native'
import { useNotebook } from '@/core/look/notebook'
import { Icon } from '@/ui/icon'
import type { TaskStatus } from '../task-rules'
import { STATUS_LOOK } from './status-look'

/** A status as its icon in a small box. */
export function StatusBox({ status, size = 26 }: { status: TaskStatus; size?: number }) {
  const { icon, color, tint, line } = STATUS_LOOK(useNotebook())[status]
  return (
    <View
      aria-hidden
      style={[
        styles.box,
        { width: size, height: size, borderRadius: size * 0.3, backgroundColor: tint, borderColor: line },
      ]}
    >
      <Icon name={icon} size={Math.round(size * 0.62)} color={color} />
    </View>
  )
}

const styles = StyleSheet.create({ box: { alignItems: 'center', justifyContent: 'center', borderWidth: 1 } })
