import { createContext, type ReactNode, useContext } from 'react'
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

/** What stands between a card's children by its style. */
const CardGap = createContext(0)
const BELOW_HEAD = 8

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
  const { gap = 0, rowGap = gap } = StyleSheet.flatten(style) ?? {}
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
        <CardGap value={Number(rowGap)}>
          <FormRoom>
            <FormFields lines>{children}</FormFields>
          </FormRoom>
        </CardGap>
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
  /** Stands at its end, such as a `LinkText`. */
  end?: ReactNode
  /** Nothing follows it, or a rule. */
  alone?: boolean
}

/** The small title row at the top of a card. The room below it is its own: what follows brings none, and rows with room
 *  for the finger around their words move up by it. */
export function CardHead({ title, right, sub, onPress, end, alone = false }: HeadProps) {
  const look = useNotebook()
  const gap = useContext(CardGap)
  const room = { marginBottom: alone ? 0 : BELOW_HEAD - gap }
  const content = (
    <>
      <LabelRow text={title} right={right} opens={onPress !== undefined} />
      {sub && <Text style={face(look, 'medium', 13, { ...styles.sub, color: look.inkSoft })}>{sub}</Text>}
    </>
  )
  if (end) {
    return (
      <View style={[styles.head, room]}>
        <View style={styles.title}>{content}</View>
        {/* In the row's middle, wherever it would stand by itself, and the row is no higher for it. */}
        <View style={styles.end}>{end}</View>
      </View>
    )
  }
  if (!onPress) return <View style={room}>{content}</View>
  return (
    <Pressable
      role="button"
      hitSlop={{ top: 16, bottom: sub ? 4 : 16, left: 8, right: 8 }}
      onPress={onPress}
      style={room}
    >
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
  head: { flexDirection: 'row', alignItems: 'center', gap: 12 },
  title: { flex: 1 },
  end: { marginVertical: -4 },
  sub: { lineHeight: 18, marginTop: 8 },
})
