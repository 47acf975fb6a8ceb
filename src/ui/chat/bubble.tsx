import type { ReactNode } from 'react'
import { StyleSheet, View, type ViewStyle } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { useTheme } from '@/core/look/theme'
import { ForTheEar } from './for-the-ear'

type Props = {
  own: boolean
  /** Who says it, where nothing that is seen tells whoever listens. */
  by?: string
  /** Found, or jumped to. */
  lit?: boolean
  /** It speaks to the person who reads it. */
  forMe?: boolean
  /** A sticker, or nothing but emoji: they stand on the page itself. */
  bare?: boolean
  /** The room round a photo is small. */
  photo?: boolean
  /** On its way. */
  faint?: boolean
  children: ReactNode
  style?: ViewStyle
}

/** What one message stands on. */
export function Bubble({
  own,
  by,
  lit = false,
  forMe = false,
  bare = false,
  photo = false,
  faint,
  children,
  style,
}: Props) {
  const palette = useTheme()
  const look = useNotebook()
  const ground = lit ? palette.actionSoft : bare ? 'transparent' : own ? palette.mine : look.sheet
  const hasLine = !bare && (lit || forMe || !own)
  return (
    <View
      style={[
        styles.bubble,
        own ? styles.own : styles.theirs,
        photo && styles.photo,
        bare && styles.bare,
        { backgroundColor: ground, borderColor: lit || forMe ? look.amber : look.line, borderWidth: hasLine ? 1 : 0 },
        faint && styles.faint,
        style,
      ]}
    >
      {by && <ForTheEar>{by}</ForTheEar>}
      {children}
    </View>
  )
}

const ANSWERS = 'In answer to'

type QuoteProps = {
  name: string
  text: string
  /** Who answers: whoever listens hears by it that the other's words have ended. */
  by?: string | null
}

/** The message that is answered, above the answer. */
export function Quote({ name, text, by }: QuoteProps) {
  const look = useNotebook()
  return (
    <>
      <ForTheEar>{ANSWERS}</ForTheEar>
      <View style={[styles.quote, { borderColor: look.amber }]}>
        <Text numberOfLines={1} style={[face(look, 'semibold', 12.5), { color: look.amberText }]}>
          {name}
        </Text>
        {!!text && (
          <Text numberOfLines={1} style={[face(look, 'regular', 13), { color: look.inkSoft }]}>
            {text}
          </Text>
        )}
      </View>
      {by && <ForTheEar>{by}</ForTheEar>}
    </>
  )
}

const styles = StyleSheet.create({
  bubble: { maxWidth: '100%', paddingHorizontal: 14, paddingTop: 9, paddingBottom: 8, borderRadius: 20 },
  own: { alignSelf: 'flex-end', borderBottomRightRadius: 6 },
  theirs: { alignSelf: 'flex-start', borderBottomLeftRadius: 6 },
  photo: { paddingHorizontal: 4, paddingTop: 4 },
  bare: { paddingHorizontal: 0, paddingTop: 0 },
  faint: { opacity: 0.8 },
  quote: { paddingLeft: 8, marginBottom: 6, borderLeftWidth: 2 },
})
