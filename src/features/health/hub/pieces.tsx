import { type ReactNode, useState } from 'react'
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'
import { face, kicker, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { tap } from '@/ui/haptics'
import { Icon, type IconName } from '@/ui/icon'
import { Card } from '@/ui/notebook-kit'
import { Pressable } from '@/ui/pressable'
import { joinWords, sourceWord } from '../frame/words'

type TapCardProps = {
  onPress?: () => void
  /** Told piece by piece: a strip of days. */
  below?: ReactNode
  style?: StyleProp<ViewStyle>
  children: ReactNode
}

/** A card that opens what it is about, wherever it is pressed. */
export function TapCard({ onPress, below, style, children }: TapCardProps) {
  const [held, setHeld] = useState(false)
  if (!onPress) {
    return (
      <Card style={style}>
        {children}
        {below}
      </Card>
    )
  }
  const press = {
    onPressIn: () => setHeld(true),
    onPressOut: () => setHeld(false),
    onPress: () => {
      tap()
      onPress()
    },
  }
  return (
    <Card style={[styles.tapped, held && styles.pressed, style]}>
      <Pressable role="button" {...press} style={[styles.upper, !below && styles.whole]}>
        {children}
      </Pressable>
      {below && (
        <Pressable accessible={false} tabIndex={-1} {...press} style={styles.lower}>
          {below}
        </Pressable>
      )}
    </Card>
  )
}

/** `spoken` is for a screen reader, which can't hear the icon. */
export function Head({ title, spoken, icon }: { title: string; spoken?: string; icon: IconName }) {
  const look = useNotebook()
  return (
    <View style={styles.head}>
      <Text aria-label={spoken} style={[kicker(look), styles.title]}>
        {title}
      </Text>
      <Icon name={icon} size={15} color={look.inkFaint} />
    </View>
  )
}

/** Where a number comes from, after whatever else there is to say of it. */
export function SourceLine({ source, extra }: { source: string | null; extra?: string | null }) {
  const look = useNotebook()
  const line = joinWords(extra, sourceWord(source))
  return line ? <Text style={face(look, 'regular', 12.5, { color: look.inkSoft, lineHeight: 17 })}>{line}</Text> : null
}

/** A line of a card. */
type LineProps = {
  text: string
  tone?: 'soft' | 'green'
  /** Right below the card's head. */
  first?: boolean
}

export function Line({ text, tone = 'soft', first = false }: LineProps) {
  const look = useNotebook()
  const color = tone === 'green' ? look.green : look.inkSoft
  return <Text style={face(look, 'regular', 13.5, { color, lineHeight: 19, marginTop: first ? 0 : 4 })}>{text}</Text>
}

/** The number of a card, which `CountUp` draws. */
export const bigFace = (look: ReturnType<typeof useNotebook>, size = 30) =>
  face(look, 'heavy', size, { letterSpacing: -0.8, lineHeight: Math.round(size * 1.2) })

const styles = StyleSheet.create({
  pressed: { opacity: 0.82 },
  tapped: { padding: 0 },
  upper: { padding: 16, paddingBottom: 0, borderRadius: 18 },
  whole: { paddingBottom: 16, flexGrow: 1 },
  lower: { padding: 16, paddingTop: 0 },
  head: { flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between', gap: 8, marginBottom: 4 },
  title: { flexShrink: 1 },
})
