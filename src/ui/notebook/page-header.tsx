import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { useFontScale } from '@/platform/text-size'
import { BackButton, CloseButton } from './header-buttons'

type Props = {
  title: string
  /** A short line above the title. */
  eyebrow?: string
  /** A small sign in front of the title. */
  mark?: ReactNode
  /** One or two `HeaderAction`s. */
  right?: ReactNode
  /** Without it the router goes back. */
  onBack?: () => void
  /** On a sheet that covers the screen: a cross stands in for the arrow. */
  onClose?: () => void
  /** The colours of a page that isn't on the usual paper. */
  paper?: { bg: string; ink: string }
}

/** With large text, a word that would be broken in two grows smaller instead. One that is longer than these needs both lines. */
const ONE_WORD = /^\S{1,13}$/

/** The header of a notebook screen. */
export function PageHeader({ title, eyebrow, mark, right, onBack, onClose, paper }: Props) {
  const look = useNotebook()
  const { top } = useSafeAreaInsets()
  const isWord = useFontScale() > 1.25 && ONE_WORD.test(title)
  return (
    <View style={[styles.row, { backgroundColor: paper?.bg ?? look.page, paddingTop: top + 12 }]}>
      {onClose ? <CloseButton onPress={onClose} /> : <BackButton onPress={onBack} />}
      <View style={styles.words}>
        {!!eyebrow && (
          <Text numberOfLines={2} style={face(look, 'medium', 12.5, { color: look.inkSoft, lineHeight: 16 })}>
            {eyebrow}
          </Text>
        )}
        <View style={styles.title}>
          {mark}
          <Text
            role="heading"
            aria-level={1}
            numberOfLines={isWord ? 1 : 2}
            adjustsFontSizeToFit
            minimumFontScale={isWord ? 0.5 : 0.7}
            style={face(look, 'bold', 24, {
              ...styles.shrinks,
              color: paper?.ink ?? look.ink,
              letterSpacing: -0.5,
              lineHeight: 28,
            })}
          >
            {title}
          </Text>
        </View>
      </View>
      {right}
    </View>
  )
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: 12, paddingHorizontal: 18, paddingBottom: 12 },
  // With a line above the title they are higher than the buttons, which stay where they are on every screen.
  words: { flex: 1, marginVertical: -4 },
  title: { flexDirection: 'row', alignItems: 'center', gap: 8 },
  shrinks: { flexShrink: 1 },
})
