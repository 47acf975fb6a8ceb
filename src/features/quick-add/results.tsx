import { type ComponentRef, type ReactNode, useRef } from 'react'
import { StyleSheet, View } from 'react-native'
import Animated from 'react-native-reanimated'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { tickedLine } from '@/features/circles/habit-rules'
import { FeelChips, HOW_IT_FELT } from '@/features/workouts/feel-chips'
import { useFontScale } from '@/platform/text-size'
import { useOutOfReach } from '@/ui/motion/out-of-reach'
import { appear } from '@/ui/motion/tokens'
import { LinkText, SheetTitle } from '@/ui/screen/words'
import { useRoomFor } from '@/ui/use-room'
import { type AddSaves, RULE_TICKED } from './use-add-saves'

const LINE = 20
const NOTE = 18
/** From there on the longest of the usual sentences needs one line more. */
const LARGE = 1.15
/** The head, and a field below it with its key. */
const ROOM_FOR_HEAD = 300

type Props = {
  title: string
  saves: AddSaves
  /** What scrolls has come below it. Only then does a line end it: room that is kept looks empty in a frame. */
  isOver: boolean
}

/**
 * The sheet's head: its title, what the last save did, and the way back. All of it has its room from the opening on, and stands
 * still above what scrolls: what is pressed next lies where it lay.
 */
export function Results({ title, saves, isOver }: Props) {
  const look = useNotebook()
  const scale = useFontScale()
  // Over a keyboard on a small phone only what is said has room: else the field lies behind it.
  const roomy = useRoomFor(ROOM_FOR_HEAD)
  const { result, ticks, error, busy } = saves
  const circles = tickedLine(ticks.map(({ circleName }) => circleName))
  const isPlain = !error && !circles && !result?.ruled
  const feels = result?.undo ? result.sessionId : undefined
  const lines = scale > LARGE ? 3 : 2
  const note = face(look, 'medium', 13.5, { flexShrink: 1, lineHeight: NOTE })
  return (
    <View style={[styles.head, { borderBottomColor: isOver ? look.line : 'transparent' }]}>
      {/* What seldom needs saying takes the title's place: a line of its own would push the others down. */}
      <View style={[styles.top, roomy && { minHeight: 2 * NOTE * scale }]}>
        {isPlain && roomy && <SheetTitle text={title} />}
        <View aria-live="polite">
          {error && (
            <Text numberOfLines={2} style={[note, { color: look.danger }]}>
              {error}
            </Text>
          )}
          {!error && result?.ruled && <Text style={note}>{RULE_TICKED}</Text>}
          {!error && circles && (
            <View style={styles.line}>
              <Text style={[note, styles.beside]}>{circles}</Text>
              <LinkText label="Undo" spoken="Undo the circle tick" onPress={saves.undoTicks} />
            </View>
          )}
        </View>
      </View>
      <View style={[styles.line, roomy && { minHeight: lines * LINE * scale }]}>
        <View aria-live="polite" style={styles.words}>
          {/* The same words are said and shown anew for each save. */}
          <Animated.View key={result?.at} entering={appear()}>
            <Text
              numberOfLines={lines}
              style={face(look, 'medium', 14, { lineHeight: LINE, color: result ? look.ink : look.inkSoft })}
            >
              {result?.text ?? (roomy && 'One tap saves it. "Undo" takes it back.')}
              {feels && <Text style={{ color: look.inkSoft }}> {HOW_IT_FELT}</Text>}
            </Text>
          </Animated.View>
        </View>
        {result?.undo && (
          <LinkText
            label={busy.includes('undo') ? 'Undoing' : 'Undo'}
            disabled={busy.length > 0}
            onPress={saves.undo}
          />
        )}
      </View>
      {(roomy || feels) && (
        <Kept shown={feels !== undefined}>
          <FeelChips
            key={feels}
            sessionId={feels ?? ''}
            onFailed={(problem) => saves.fail(`${HOW_IT_FELT} ${problem}`)}
          />
        </Kept>
      )}
    </View>
  )
}

/** Keeps its room while it isn't shown. */
function Kept({ shown, children }: { shown: boolean; children: ReactNode }) {
  const view = useRef<ComponentRef<typeof View>>(null)
  useOutOfReach(view, !shown)
  return (
    <View ref={view} aria-hidden={!shown} style={!shown && styles.hidden}>
      {children}
    </View>
  )
}

const styles = StyleSheet.create({
  head: { gap: 4, paddingHorizontal: 20, paddingBottom: 10, borderBottomWidth: 1 },
  top: { justifyContent: 'center' },
  line: { flexDirection: 'row', alignItems: 'flex-start', gap: 14 },
  words: { flex: 1 },
  // Its way back stands clear of the one below.
  beside: { maxWidth: '70%' },
  hidden: { opacity: 0, pointerEvents: 'none' },
})
