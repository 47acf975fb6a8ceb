import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { Text } from '@/core/look/text'
import { useTheme } from '@/core/look/theme'
import { Icon, type IconName } from '@/ui/icon'
import { Pressable } from '@/ui/pressable'

/** Ends a list that has been read to its end. */
export function CaughtUp({ text = "You're caught up", children }: { text?: string; children?: ReactNode }) {
  const palette = useTheme()
  const rule = <View style={[styles.rule, { backgroundColor: palette.borderStrong }]} />
  return (
    <View style={styles.caught}>
      <View style={styles.line}>
        {rule}
        <Icon name="checkmark-circle-outline" size={16} color={palette.inkFaint} />
        <Text style={[styles.caughtText, { color: palette.inkMid }]}>{text}</Text>
        {rule}
      </View>
      {children && <View style={styles.below}>{children}</View>}
    </View>
  )
}

type NoticeProps = {
  icon?: IconName
  text: string
  /** A link under the text; it shows only together with `onAction`. */
  action?: string
  onAction?: () => void
}

export function Notice({ icon = 'information-circle-outline', text, action, onAction }: NoticeProps) {
  const palette = useTheme()
  return (
    <View style={[styles.notice, { backgroundColor: palette.cardSunken, borderColor: palette.borderStrong }]}>
      <Icon name={icon} size={19} color={palette.ink} />
      <View style={styles.words}>
        <Text style={[styles.text, { color: palette.ink }]}>{text}</Text>
        {!!action && onAction && (
          <Pressable
            role="button"
            hitSlop={{ top: 13, bottom: 13, left: 6, right: 6 }}
            onPress={onAction}
            style={styles.link}
          >
            <Text style={[styles.linkText, { color: palette.ink }]}>{action}</Text>
          </Pressable>
        )}
      </View>
    </View>
  )
}

const styles = StyleSheet.create({
  caught: { alignItems: 'center', paddingVertical: 22 },
  line: { flexDirection: 'row', alignItems: 'center', gap: 8 },
  rule: { width: 28, height: 1 },
  caughtText: { flexShrink: 1, fontSize: 13.5, lineHeight: 18, fontWeight: '600', textAlign: 'center' },
  below: { marginTop: 12, alignItems: 'center' },
  notice: { flexDirection: 'row', gap: 10, padding: 13, borderWidth: 1, borderRadius: 14, marginBottom: 12 },
  words: { flex: 1 },
  text: { fontSize: 13.5, lineHeight: 19 },
  link: { alignSelf: 'flex-start', marginTop: 6 },
  linkText: { fontSize: 13.5, lineHeight: 19, fontWeight: '700', textDecorationLine: 'underline' },
})
