import type { ComponentRef, Ref } from 'react'
import { type StyleProp, StyleSheet, type TextStyle, View, type ViewStyle } from 'react-native'
import { withinOurs } from '@/core/cut-text'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import type { Once } from '@/ui/double-taps'
import { tap } from '@/ui/haptics'
import { Icon, type IconName } from '@/ui/icon'
import { Gliding } from '@/ui/motion/gliding'
import { appear } from '@/ui/motion/tokens'
import { LabelRow } from '@/ui/notebook/label-row'
import { Pressable } from '@/ui/pressable'
import { useIntoView } from './use-into-view'

type LabelProps = {
  text: string
  right?: string
  onPress?: () => void
  /** Says to a screen reader where a press leads. */
  label?: string
  /** A press folds the section away and back: whether it is open. */
  open?: boolean
}

/** The label above a section of a screen. */
export function SectionLabel({ text, right, onPress, label, open }: LabelProps) {
  const folds = open === undefined ? true : open ? 'shut' : 'below'
  const content = <LabelRow text={text} right={right} opens={onPress !== undefined && folds} />
  if (!onPress) return <Gliding style={styles.label}>{content}</Gliding>
  return (
    <Gliding>
      <Pressable
        role="button"
        aria-label={label}
        aria-expanded={open}
        hitSlop={{ top: 15, bottom: 15, left: 6, right: 6 }}
        onPress={onPress}
        style={({ pressed }) => [styles.label, pressed && { opacity: 0.7 }]}
      >
        {content}
      </Pressable>
    </Gliding>
  )
}

/** Says at the top of a sheet what it is for. With somebody's own words in it, it is cut after so many lines. */
export function SheetTitle({
  text,
  lines,
  ref,
}: {
  text: string
  lines?: number
  ref?: Ref<ComponentRef<typeof Text>>
}) {
  const look = useNotebook()
  return (
    <Text
      ref={ref}
      role="heading"
      aria-level={2}
      numberOfLines={lines}
      style={face(look, 'bold', 21, { lineHeight: 26, letterSpacing: -0.4 })}
    >
      {text}
    </Text>
  )
}

/** By the size of its letters. */
const SOFT_LINE = { 13: 18, 13.5: 19, 14: 20, 14.5: 21 }

type SoftProps = { text: string; size?: keyof typeof SOFT_LINE; style?: StyleProp<TextStyle> }

/** A sentence that explains, or says how things stand. */
export function Soft({ text, size = 14, style }: SoftProps) {
  const look = useNotebook()
  return (
    <Text style={[face(look, 'regular', size, { color: look.inkSoft, lineHeight: SOFT_LINE[size] }), style]}>
      {text}
    </Text>
  )
}

type LinkProps = Once & {
  label: string
  /** For a screen reader, where the words alone don't say enough. */
  spoken?: string
  icon?: IconName
  onPress: () => void
  /** Amber leads on; quiet is for the minor way out, and danger for removing. */
  tone?: 'amber' | 'quiet' | 'danger'
  disabled?: boolean
  style?: StyleProp<ViewStyle>
}

/** An action as words. */
export function LinkText({ label, spoken, icon, onPress, tone = 'amber', disabled = false, once, style }: LinkProps) {
  const look = useNotebook()
  const amber = tone === 'amber'
  const ink = { amber: look.amberText, quiet: look.inkSoft, danger: look.danger }[tone]
  return (
    <Pressable
      role="button"
      aria-label={spoken}
      aria-disabled={disabled}
      disabled={disabled}
      hitSlop={{ top: 13, bottom: 13, left: 8, right: 8 }}
      once={once}
      onPress={() => {
        tap()
        onPress()
      }}
      style={({ pressed }) => [styles.link, pressed && { opacity: 0.6 }, disabled && { opacity: 0.5 }, style]}
    >
      {icon && <Icon name={icon} size={14} color={ink} />}
      <Text style={face(look, 'semibold', amber ? 13.5 : 13, { ...styles.shrinks, color: ink, lineHeight: 18 })}>
        {label}
      </Text>
    </Pressable>
  )
}

/** What went wrong, in a form; nothing while nothing did. It comes into view: what failed may stand far from it. */
export function ErrorLine({ text }: { text?: string | null }) {
  const look = useNotebook()
  const line = useIntoView(text)
  if (!text) return null
  return (
    <Gliding entering={appear()} aria-live="polite" style={styles.error}>
      <View ref={line}>
        <Text style={face(look, 'medium', 13, { color: look.danger, lineHeight: 18 })}>{withinOurs(text)}</Text>
      </View>
    </Gliding>
  )
}

const styles = StyleSheet.create({
  label: { marginTop: 8, marginBottom: 10 },
  shrinks: { flexShrink: 1 },
  link: {
    borderRadius: 4,
    maxWidth: '100%',
    flexDirection: 'row',
    alignItems: 'center',
    alignSelf: 'flex-start',
    gap: 4,
  },
  error: { marginTop: 4, marginBottom: 10 },
})
