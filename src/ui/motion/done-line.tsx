/*
 * Shows a confirmation line with a tick and, if `onLink` is given, a link after it. Whether line
 * and tick move or stand still hangs on one piece of state, which remembers if the line was
 * already there at mount.
 */
import { useState } from 'react'
import { StyleSheet } from 'react-native'
import Animated, { FadeInDown, ReduceMotion } from 'react-native-reanimated'
import Svg from 'react-native-svg'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { useT } from '@/core/look/texts'
import { Pressable } from '@/ui/pressable'
import { fromBelow } from './enter-from'
import { InkedMark } from './ink'
import { DUR, EASE } from './tokens'

type Props = { shown: boolean; text?: string; linkText?: string; onLink?: () => void }

/**
 * Built once for all lines; it leaves out the movement when the system asks for less.
 */
const arrive = fromBelow(4, new FadeInDown()).duration(DUR.base).easing(EASE.out).reduceMotion(ReduceMotion.System)

/** One line that says something is done, with a drawn tick. What was done before the screen opened stands still. */
export function DoneLine({ shown, text, linkText, onLink }: Props) {
  const look = useNotebook()
  const tr = useT()
  const [still, setStill] = useState(shown)
  // Once the line has been hidden, its next showing is news. Mounted with `shown` true it stands
  // still; after false and true again it slides in and the tick is drawn.
  if (!shown && still) setStill(false)
  if (!shown) return null
  // Shared by text and link, so that both keep the same line height.
  const words = { lineHeight: 19, color: look.inkSoft }
  return (
    <Animated.View aria-live="polite" entering={still ? undefined : arrive} style={styles.row}>
      <Svg width={16} height={16} viewBox="0 0 24 24" aria-hidden>
        <InkedMark mark="tick" color={look.amberText} width={2.6} delay={60} duration={280} still={still} />
      </Svg>
      <Text style={[face(look, 'semibold', 13.5, words), styles.words]}>{text ?? tr('done.counts')}</Text>
      {onLink && (
        <Pressable role="link" hitSlop={{ top: 13, bottom: 13, left: 8, right: 8 }} onPress={onLink}>
          <Text style={face(look, 'semibold', 13.5, { ...words, color: look.amberText })}>
            {linkText ?? tr('done.seeWeek')}
          </Text>
        </Pressable>
      )}
    </Animated.View>
  )
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', columnGap: 7, rowGap: 4 },
  words: { flexShrink: 1, marginRight: 5 },
})
