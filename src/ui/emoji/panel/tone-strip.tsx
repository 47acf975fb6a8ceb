/*
 * Shows one emoji in every skin tone, with a label before them and a close button at the end. The
 * panel uses it both for setting the default tone and for picking a held emoji in another tone.
 * Choosing only reports the tone: the strip stays until the parent takes it away, so both callers
 * close it themselves.
 */
import { StyleSheet, View } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { useT } from '@/core/look/texts'
import { Icon } from '@/ui/icon'
import { Pressable } from '@/ui/pressable'
import { TONES, withTone } from '../emoji-text'

type Props = {
  label: string
  /**
   * The emoji to be toned. For a held one the panel passes the table's plain form, whatever tone
   * the cell was drawn in.
   */
  emoji: string
  /** The tone to mark; none for an emoji that is only held. */
  current?: number
  /**
   * Gets the position in TONES, where 0 means no tone, which is also the number that withTone
   * takes. Tapping the third choice reports 2.
   */
  onChoose: (tone: number) => void
  onClose: () => void
}

/**
 * Without a current tone no choice is marked, and aria-selected is left out altogether instead of
 * being false on each.
 */
export function ToneStrip({ label, emoji, current, onChoose, onClose }: Props) {
  const look = useNotebook()
  const tr = useT()
  return (
    <View style={styles.strip}>
      <Text numberOfLines={1} style={[face(look, 'medium', 11.5, { color: look.inkSoft }), styles.label]}>
        {label}
      </Text>
      {TONES.map((text, tone) => (
        <Pressable
          key={text}
          role="button"
          aria-label={tone === 0 ? tr('emoji.noTone') : tr('emoji.tone', { n: tone })}
          aria-selected={current === undefined ? undefined : tone === current}
          hitSlop={{ top: 5, bottom: 5 }}
          onPress={() => onChoose(tone)}
          style={[styles.tone, tone === current && { borderColor: look.ink, backgroundColor: look.page }]}
        >
          <Text allowFontScaling={false} style={styles.emoji}>
            {withTone(emoji, tone)}
          </Text>
        </Pressable>
      ))}
      <View style={styles.room} />
      <Pressable role="button" aria-label={tr('common.close')} hitSlop={8} onPress={onClose}>
        <Icon name="close" size={18} color={look.inkFaint} />
      </Pressable>
    </View>
  )
}

const styles = StyleSheet.create({
  strip: { flexDirection: 'row', alignItems: 'center', gap: 2, paddingHorizontal: 12, paddingBottom: 8 },
  label: { width: 74, flexShrink: 0 },
  tone: {
    width: 34,
    flexShrink: 1,
    height: 34,
    borderRadius: 9,
    borderWidth: 1,
    borderColor: 'transparent',
    alignItems: 'center',
    justifyContent: 'center',
  },
  emoji: { fontSize: 21, lineHeight: 27 },
  room: { flex: 1 },
})
