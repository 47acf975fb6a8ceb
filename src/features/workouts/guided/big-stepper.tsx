import { StyleSheet, View } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { tap } from '@/ui/haptics'
import { Icon } from '@/ui/icon'
import { PressableScale } from '@/ui/motion/press'

type Props = {
  text: string
  unit?: string
  /** Typed or stepped to, not only what last time says. */
  own: boolean
  less: string
  more: string
  onStep: (by: 1 | -1) => void
}

/** A number that is changed between two sets, out of breath. */
export function BigStepper({ text, unit, own, less, more, onStep }: Props) {
  const look = useNotebook()
  const ink = own ? look.ink : look.inkFaint
  const button = (by: 1 | -1) => (
    <PressableScale
      scaleTo={0.92}
      aria-label={by > 0 ? more : less}
      onPress={() => {
        tap()
        onStep(by)
      }}
      style={[styles.button, { backgroundColor: look.raised }]}
    >
      <Icon name={by > 0 ? 'add' : 'remove'} size={24} color={look.ink} />
    </PressableScale>
  )
  return (
    <View style={[styles.stepper, { backgroundColor: look.sheet, borderColor: look.line }]}>
      {button(-1)}
      <Text
        aria-live="polite"
        numberOfLines={1}
        adjustsFontSizeToFit
        style={face(look, 'bold', 24, { ...styles.number, color: ink })}
      >
        {text}
        {unit && <Text style={face(look, 'medium', 13, { color: ink, lineHeight: 16 })}>{` ${unit}`}</Text>}
      </Text>
      {button(1)}
    </View>
  )
}

const styles = StyleSheet.create({
  // Two stand side by side, or below each other on a narrow phone.
  stepper: {
    flexGrow: 1,
    flexBasis: 150,
    maxWidth: 260,
    flexDirection: 'row',
    alignItems: 'center',
    padding: 5,
    borderWidth: 1,
    borderRadius: 18,
  },
  button: { width: 44, height: 48, borderRadius: 13, alignItems: 'center', justifyContent: 'center' },
  number: {
    flex: 1,
    marginHorizontal: 4,
    lineHeight: 30,
    textAlign: 'center',
    letterSpacing: -0.5,
    fontVariant: ['tabular-nums'],
  },
})
