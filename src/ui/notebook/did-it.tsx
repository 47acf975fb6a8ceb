import { useRef, useState } from 'react'
import { StyleSheet } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { success, tap } from '@/ui/haptics'
import { Icon } from '@/ui/icon'
import { PressDim } from './press-dim'
import { TickBox } from './tick-box'
import { sayTick, TickMark, type TickState } from './tick-mark'

type Props = {
  state: TickState
  /**
   * Writes it, or takes it back when it is done, and answers whether that was saved. Whoever writes gives the haptic of a
   * failure; all others are felt here. What answers nothing takes the next press at once.
   */
  onPress: () => unknown
  /** For a screen reader: what is done, where the words alone don't tell. */
  label?: string
  /** The feature's own words, such as "I did it". Without them the mark stands alone at the end of its row. */
  words?: string
  /** The one main action of its card. */
  main?: boolean
  /** Leads to a sheet that writes it. */
  opens?: boolean
  /** A ring in the colour of a habit, with how often it was done so far. */
  ring?: { color: string; size: number; count?: number }
  onLongPress?: () => void
}

/** "I did it today", whatever it is: one mark of what is done, one feel, and a second press takes it back. */
export function DidIt({ state, onPress, label, words, main = false, opens = false, ring, onLongPress }: Props) {
  const look = useNotebook()
  const { waiting, press } = usePress(state, onPress)
  if (!words && !ring) {
    return <TickBox state={state} label={label ?? ''} waiting={waiting} onPress={press} onLongPress={onLongPress} />
  }
  const done = state === 'done'
  const open = () => {
    tap()
    onPress()
  }
  const control = {
    role: opens ? ('button' as const) : ('checkbox' as const),
    'aria-label': label ?? words,
    'aria-checked': opens ? undefined : done,
    'aria-valuetext': opens ? undefined : sayTick(state),
    'aria-busy': waiting,
    disabled: waiting,
    onPress: opens ? open : press,
    onLongPress,
  }
  if (ring) {
    const { color, size, count } = ring
    return (
      <PressDim {...control} scaleTo={0.88} hitSlop={6} delayLongPress={300} style={{ borderRadius: size / 2 }}>
        <TickMark round state={state} waiting={waiting} size={size} color={color}>
          {count === undefined ? (
            <Icon name="checkmark" size={size / 2} color={look.inkFaint} />
          ) : (
            <Text style={face(look, 'bold', 18, { lineHeight: 23, color: count > 0 ? look.ink : look.inkFaint })}>
              {count}
            </Text>
          )}
        </TickMark>
      </PressDim>
    )
  }
  const printed = main && !done
  return (
    <PressDim
      {...control}
      scaleTo={0.97}
      hitSlop={{ top: 5, bottom: 5 }}
      style={[
        styles.key,
        printed
          ? { backgroundColor: look.amber, borderColor: look.press, boxShadow: `2px 2px 0px ${look.press}` }
          : { backgroundColor: look.sheet, borderColor: look.lineStrong },
      ]}
    >
      <TickMark size={18} state={state} waiting={waiting} edge={printed ? look.amberInk : look.inkFaint} />
      <Text
        style={face(look, 'semibold', 13.5, {
          ...styles.words,
          color: printed ? look.amberInk : done ? look.inkSoft : look.ink,
        })}
      >
        {words}
      </Text>
    </PressDim>
  )
}

/** What shows a press ahead takes the next one meanwhile: its writer lets the last one count. All others wait for the answer. */
function usePress(state: TickState, onPress: () => unknown) {
  const running = useRef<TickState | null>(null)
  const [pressedAt, setPressedAt] = useState<TickState | null>(null)
  const press = async () => {
    if (running.current === state) return
    tap()
    const answer = onPress()
    if (!(answer instanceof Promise)) return
    running.current = state
    setPressedAt(state)
    const saved = await answer.catch(() => false)
    running.current = null
    setPressedAt(null)
    if (saved === true && state !== 'done') success()
  }
  return { waiting: pressedAt === state, press }
}

const styles = StyleSheet.create({
  key: {
    minHeight: 34,
    maxWidth: '100%',
    flexDirection: 'row',
    alignItems: 'center',
    gap: 8,
    paddingLeft: 9,
    paddingRight: 13,
    paddingVertical: 6,
    borderWidth: 1.5,
    borderRadius: 11,
  },
  words: { flexShrink: 1, lineHeight: 18 },
})
