import type { ReactNode } from 'react'
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { useFontScale } from '@/platform/text-size'
import { FormFields, FormRoom } from '@/ui/fields-shut'
import { OnGround } from '@/ui/ground'
import { Gliding } from '@/ui/motion/gliding'
import { Pressable } from '@/ui/pressable'
import { useClose } from './close'
import { LabelRow } from './label-row'

type CardProps = {
  children?: ReactNode
  style?: StyleProp<ViewStyle>
  /** Draws the rules of a notebook page behind the content. */
  ruled?: boolean
  /** Is read out as one thing: for a single fact. */
  accessible?: boolean
}

/** The paper card that holds nearly every block of a screen. */
export function Card({ children, style, ruled = false, accessible }: CardProps) {
  const look = useNotebook()
  const close = useClose()
  return (
    <Gliding
      accessible={accessible}
      style={[
        styles.card,
        close && styles.close,
        look.shadow,
        { backgroundColor: look.sheet, borderColor: look.line },
        ruled && styles.clipped,
        style,
      ]}
    >
      {ruled && <Rules color={look.ruling} />}
      <OnGround.Provider value="card">
        <FormRoom>
          <FormFields lines>{children}</FormFields>
        </FormRoom>
      </OnGround.Provider>
    </Gliding>
  )
}

const BANDS = Array.from({ length: 12 }, (_, place) => place)

/** Just under the letters of lines that are 26 high. They grow with the system's text. */
function Rules({ color }: { color: string }) {
  const fontScale = useFontScale()
  const top = useClose() ? 13 : 17
  return (
    <View aria-hidden style={[styles.rules, { top: top + 20 * fontScale }]}>
      {BANDS.map((place) => (
        <View key={place} style={[styles.band, { height: 26 * fontScale, borderBottomColor: color }]} />
      ))}
    </View>
  )
}

type HeadProps = {
  title: string
  /** A count, a week span or a best run. */
  right?: string
  /** A line below it that leads to the same place. */
  sub?: string
  onPress?: () => void
}

/** The small title row at the top of a card. */
export function CardHead({ title, right, sub, onPress }: HeadProps) {
  const look = useNotebook()
  const content = (
    <>
      <LabelRow text={title} right={right} opens={onPress !== undefined} />
      {sub && <Text style={face(look, 'medium', 13, { ...styles.sub, color: look.inkSoft })}>{sub}</Text>}
    </>
  )
  if (!onPress) return <View>{content}</View>
  return (
    <Pressable role="button" hitSlop={{ top: 16, bottom: sub ? 4 : 16, left: 8, right: 8 }} onPress={onPress}>
      {content}
    </Pressable>
  )
}

const styles = StyleSheet.create({
  card: { borderWidth: 1, borderRadius: 18, padding: 16, marginBottom: 14 },
  close: { padding: 12, marginBottom: 10 },
  clipped: { overflow: 'hidden' },
  rules: { position: 'absolute', left: 0, right: 0, bottom: 0, pointerEvents: 'none' },
  band: { borderBottomWidth: 1 },
  sub: { lineHeight: 18, marginTop: 8 },
})
