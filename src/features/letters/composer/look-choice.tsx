import type { ReactNode } from 'react'
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'
import { face, kicker, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { tap } from '@/ui/haptics'
import { PressableScale } from '@/ui/motion/press'
import { ChipRow } from '@/ui/screen-kit'
import { paperFor, STAMPS, STATIONERY } from '../letter-looks'
import { Stamp, usePaper } from '../paper-page'
import type { OpenLetter } from './open-letter'
import { usePart } from './use-letter'

/** The small heading of a part of the letter's page, in the ink of its paper. */
export function PaperLabel({ text, ink }: { text: string; ink: string }) {
  return <Text style={[kicker(useNotebook()), styles.label, { color: ink }]}>{text}</Text>
}

/** On which paper it is written, and with which stamp it goes. */
export function LookChoice({ letter }: { letter: Pick<OpenLetter, 'letter' | 'kept' | 'subscribe' | 'change'> }) {
  const look = useNotebook()
  const stationery = usePart(letter, 'stationery')
  const stamp = usePart(letter, 'stamp')
  const paper = usePaper(stationery)
  return (
    <View style={styles.choice}>
      <PaperLabel text="Paper" ink={paper.ink} />
      <ChipRow>
        {STATIONERY.map(({ slug, label }) => (
          <Choice
            key={slug}
            label={label}
            chosen={slug === stationery}
            onPress={() => letter.change({ stationery: slug })}
            style={[styles.paper, { backgroundColor: look.sheet }, slug !== stationery && { borderColor: look.line }]}
          >
            <View style={[styles.swatch, { backgroundColor: paperFor(slug, look).bg, borderColor: look.lineStrong }]} />
            <Text style={face(look, 'semibold', 13, { lineHeight: 17 })}>{label}</Text>
          </Choice>
        ))}
      </ChipRow>
      <View style={styles.room} />
      <PaperLabel text="Stamp" ink={paper.ink} />
      <ChipRow style={styles.stamps}>
        {STAMPS.map(({ slug, label }) => (
          <Choice
            key={slug}
            label={label}
            chosen={slug === stamp}
            onPress={() => letter.change({ stamp: slug })}
            style={styles.stamp}
          >
            <Stamp stamp={slug} paper={{ ...paper, rule: `${paper.ink}55` }} />
          </Choice>
        ))}
      </ChipRow>
    </View>
  )
}

type ChoiceProps = {
  label: string
  chosen: boolean
  onPress: () => void
  style: StyleProp<ViewStyle>
  children: ReactNode
}

/** Its frame is there before it is chosen, so that nothing moves then. */
function Choice({ label, chosen, onPress, style, children }: ChoiceProps) {
  const { amber } = useNotebook()
  return (
    <PressableScale
      aria-label={label}
      aria-selected={chosen}
      hitSlop={4}
      onPress={() => {
        tap()
        onPress()
      }}
      style={[styles.frame, { borderColor: chosen ? amber : 'transparent' }, style]}
    >
      {children}
    </PressableScale>
  )
}

const styles = StyleSheet.create({
  choice: { gap: 8, marginTop: 22, marginBottom: 20 },
  room: { height: 4 },
  label: { lineHeight: 16 },
  frame: { borderWidth: 2 },
  paper: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 7,
    paddingVertical: 6,
    paddingLeft: 8,
    paddingRight: 12,
    borderRadius: 999,
  },
  swatch: { width: 18, height: 18, borderWidth: 1, borderRadius: 9 },
  stamps: { gap: 5, marginHorizontal: -3 },
  stamp: { padding: 1, borderRadius: 9 },
})
