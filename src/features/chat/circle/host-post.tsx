import { ActivityIndicator, StyleSheet, View } from 'react-native'
import { withinOurs } from '@/core/cut-text'
import { useToday } from '@/core/day/use-today'
import { createdDay } from '@/core/days'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { HOST_NAME, type HostPayload } from '@/features/circles/host/host-rules'
import { Icon } from '@/ui/icon'
import { LampMark } from '@/ui/motion/lamp'
import { QuietButton } from '@/ui/notebook-kit'
import { Pressable } from '@/ui/pressable'
import { ErrorLine, useAction } from '@/ui/screen-kit'

type Props = {
  text: string
  /** What it asks about, and on which day. */
  payload: HostPayload | null
  createdAt: string
  /** The reader has ticked its habit today. */
  mineIn: boolean
  /** Answers whether it was saved. */
  onCheckIn: () => Promise<boolean>
  onAnswer: () => void
  /** For somebody else's words. */
  onReport?: () => void
  /** For whoever may take it away. */
  onRemove?: () => void
}

/** What the host of a circle says. Only today's posts can be answered. */
export function HostPost({ text, payload, createdAt, mineIn, onCheckIn, onAnswer, onReport, onRemove }: Props) {
  const look = useNotebook()
  const isToday = createdDay(createdAt) === useToday()
  const action = useAction()

  return (
    <View
      accessible={false}
      aria-label={`${HOST_NAME}: ${text}`}
      style={[styles.card, { backgroundColor: look.sheet, borderColor: look.line }]}
    >
      <View style={styles.head}>
        <LampMark size={16} />
        <Text style={face(look, 'bold', 12.5, { ...styles.name, color: look.inkSoft })}>{HOST_NAME}</Text>
        {onReport && (
          <Pressable
            role="button"
            aria-label="Report this reminder"
            hitSlop={14}
            onPress={onReport}
            style={onRemove && styles.apart}
          >
            <Icon name="flag-outline" size={16} color={look.inkFaint} />
          </Pressable>
        )}
        {onRemove && (
          <Pressable role="button" aria-label="Remove this host post" hitSlop={14} onPress={onRemove}>
            <Icon name="trash-outline" size={16} color={look.inkFaint} />
          </Pressable>
        )}
      </View>
      <Text style={face(look, 'regular', 15, { lineHeight: 21 })}>{withinOurs(text)}</Text>
      {isToday && payload?.source === 'habit' && payload.habitId && (
        <View style={styles.foot}>
          {mineIn ? (
            <View style={styles.in}>
              <Icon name="checkmark-circle" size={20} color={look.green} />
              <Text style={face(look, 'semibold', 14.5, { lineHeight: 20 })}>You're in today</Text>
            </View>
          ) : action.busy ? (
            <ActivityIndicator color={look.inkSoft} />
          ) : (
            <QuietButton label="I'm in" onPress={() => void action.run('in', onCheckIn)} />
          )}
        </View>
      )}
      {isToday && payload?.source === 'prompt' && (
        <View style={styles.foot}>
          <QuietButton label="Answer" onPress={onAnswer} />
        </View>
      )}
      <ErrorLine text={action.error} />
    </View>
  )
}

const styles = StyleSheet.create({
  card: { gap: 8, padding: 14, borderWidth: 1, borderRadius: 18 },
  apart: { marginRight: 20 },
  head: { flexDirection: 'row', alignItems: 'center', gap: 7 },
  name: { flex: 1, lineHeight: 17 },
  foot: { minHeight: 44, alignItems: 'flex-start', justifyContent: 'center' },
  in: { flexDirection: 'row', alignItems: 'center', gap: 7 },
})
