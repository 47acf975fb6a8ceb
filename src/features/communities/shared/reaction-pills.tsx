import { StyleSheet, View } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { ReactionEmoji } from '@/ui/emoji/reactions'
import { PressableScale } from '@/ui/motion/press'
import { REACTIONS } from './reactions-store'
import type { ReactionsState } from './use-reactions'

type Props = {
  id: string
  reactions: ReactionsState
  isMine: boolean
  /** Whose words they are, where a screen reader comes to those of several people. */
  by?: string
  /** How many there are of each: its author alone learns that. */
  counts: { felt: number; thanks: number } | null
}

/** What others felt, and what one feels oneself. */
export function ReactionPills({ id, reactions, isMine, by, counts }: Props) {
  const look = useNotebook()
  return (
    <View style={styles.row}>
      {REACTIONS.map(({ kind, emoji, label }, at) => {
        const isOn = reactions.kinds.includes(kind)
        const count = counts?.[kind] ?? 0
        return (
          <PressableScale
            key={kind}
            scaleTo={0.92}
            role="button"
            aria-label={`${label}${by ? `, ${by}` : ''}${isMine && count > 0 ? `: ${count}` : ''}`}
            aria-selected={isOn}
            disabled={isMine}
            hitSlop={{ top: 4, bottom: 4 }}
            onPress={() => void reactions.toggle(kind)}
            style={[
              styles.pill,
              { borderColor: isOn ? look.amber : look.line, backgroundColor: isOn ? look.amberTint : 'transparent' },
              isMine && styles.still,
            ]}
          >
            <ReactionEmoji id={id} emoji={emoji} index={at} size={17} />
            <Text style={face(look, 'semibold', 13, { lineHeight: 18 })}>{isMine && count > 0 ? count : label}</Text>
          </PressableScale>
        )
      })}
    </View>
  )
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', flexWrap: 'wrap', gap: 8 },
  pill: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 6,
    minHeight: 36,
    paddingHorizontal: 12,
    borderWidth: 1,
    borderRadius: 18,
  },
  still: { opacity: 0.75 },
})
