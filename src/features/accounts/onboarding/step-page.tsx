import { type ComponentRef, type ReactNode, useEffect, useRef } from 'react'
import { type ScrollView, StyleSheet, View } from 'react-native'
import Animated from 'react-native-reanimated'
import { face, kicker, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { hearNext } from '@/platform/ear'
import { useKeyboardHeight } from '@/platform/keyboard'
import { LampMark } from '@/ui/motion/lamp'
import { stepBack, stepIn } from '@/ui/motion/tokens'
import { BackButton, Card } from '@/ui/notebook-kit'
import { Page } from '@/ui/page'
import { StepBar } from './step-bar'

type Props = {
  step: number
  count: number
  backward: boolean
  onBack: () => void
  question: { kicker: string; title: string; line: string }
  error: string | null
  children: ReactNode
  /** The main button, which stays in view above the keyboard. */
  foot: ReactNode
}

/** A flow's step: how far it is, what is asked, the answer, and the way on. */
export function StepPage({ step, count, backward, onBack, question, error, children, foot }: Props) {
  const look = useNotebook()
  const keyboard = useKeyboardHeight()
  const scroll = useRef<ComponentRef<typeof ScrollView>>(null)

  const title = useRef<ComponentRef<typeof Text>>(null)
  const heard = useRef(step)

  useEffect(() => {
    scroll.current?.scrollTo({ y: 0, animated: false })
    // "Continue" stays where it is: whoever listens would never hear that another question has come.
    if (heard.current !== step) hearNext(title.current)
    heard.current = step
  }, [step])

  /** The field being written in is the last thing on its step. */
  const showField = () => {
    if (keyboard.get() > 0) scroll.current?.scrollToEnd({ animated: true })
  }

  return (
    <Page ref={scroll} onLayout={showField} onContentSizeChange={showField} foot={foot} error={error}>
      <View style={styles.head}>
        <View style={styles.back}>{step > 0 ? <BackButton onPress={onBack} /> : <LampMark size={32} />}</View>
        {Array.from({ length: count }, (_, place) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: the places never move
          <StepBar key={place} on={place <= step} />
        ))}
        <Text style={face(look, 'semibold', 13, { color: look.inkSoft, lineHeight: 18 })}>
          {step + 1}/{count}
        </Text>
      </View>
      <Animated.View key={step} entering={backward ? stepBack() : stepIn()}>
        <Card>
          <View style={styles.kicker}>
            <View style={[styles.dot, { backgroundColor: look.amber }]} />
            <Text style={kicker(look)}>{question.kicker}</Text>
          </View>
          <Text ref={title} role="heading" aria-level={1} style={face(look, 'bold', 21, styles.title)}>
            {question.title}
          </Text>
          <Text style={face(look, 'regular', 15, { color: look.inkSoft, lineHeight: 21 })}>{question.line}</Text>
        </Card>
        {children}
      </Animated.View>
    </Page>
  )
}

const styles = StyleSheet.create({
  head: { flexDirection: 'row', alignItems: 'center', gap: 8, marginBottom: 14 },
  back: { width: 38, height: 38, alignItems: 'center', justifyContent: 'center' },
  kicker: { flexDirection: 'row', alignItems: 'center', gap: 7 },
  dot: { width: 7, height: 7, borderRadius: 4 },
  title: { marginTop: 8, marginBottom: 4, lineHeight: 27, letterSpacing: -0.4 },
})
