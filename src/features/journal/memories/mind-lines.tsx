/*
 * Draws each memory line as a row with its emoji, its label and at most two lines of text. Whether
 * a row can be pressed depends on its path alone. The parent passes the label it shows already, so
 * that rows don't say it twice.
 */
import { StyleSheet, View } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { Icon } from '@/ui/icon'
import { PressableScale } from '@/ui/motion/press'
import { opening } from '@/ui/screen/open-path'
import type { MindEcho } from './echo-rules'

type Props = {
  lines: MindEcho[]
  /** What the card says already of when it was. */
  known?: string
}

export function MindLines({ lines, known }: Props) {
  const look = useNotebook()
  // The key joins kind and id, since lines of different kinds may carry the same id. With no
  // `known` given, a row shows its label.
  return lines.map(({ kind, id, emoji, label, text, href }) => {
    // This one value decides the role, the press and the chevron together, so a row that leads
    // nowhere never looks like a link.
    const open = opening(href)
    return (
      <PressableScale
        key={`${kind}:${id}`}
        role={open ? 'link' : 'none'}
        disabled={!open}
        onPress={open}
        style={styles.line}
      >
        <Text aria-hidden style={styles.emoji}>
          {emoji}
        </Text>
        <View style={styles.words}>
          {label !== known && (
            <Text style={face(look, 'regular', 12.5, { lineHeight: 17, color: look.inkSoft })}>{label}</Text>
          )}
          <Text numberOfLines={2} style={face(look, 'medium', 15, { lineHeight: 20 })}>
            {text}
          </Text>
        </View>
        {open && <Icon name="chevron-forward" size={15} color={look.inkFaint} />}
      </PressableScale>
    )
  })
}

const styles = StyleSheet.create({
  line: { flexDirection: 'row', alignItems: 'center', gap: 10, minHeight: 36 },
  emoji: { fontSize: 18, lineHeight: 24 },
  words: { flex: 1 },
})
