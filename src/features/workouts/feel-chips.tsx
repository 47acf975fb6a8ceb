import { useEffect, useEffectEvent, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { FEELS } from '@/features/health/tool-rules'
import { tap } from '@/ui/haptics'
import { Chip } from '@/ui/notebook/chip'
import { ErrorLine } from '@/ui/screen/words'
import { ChipRow, useLastPress } from '@/ui/screen-kit'
import { setFeel } from './quick-log'

type Props = {
  sessionId: string
  initial?: number | null
  /** It isn't stored yet. */
  disabled?: boolean
  /** Where the question stands beside it: says there, too, why an answer wasn't saved. */
  onFailed?: (problem: string) => void
}

export const HOW_IT_FELT = 'How did it feel?'

/** Asks how a saved activity felt. Give it the session's id as its key. */
export function FeelChips({ sessionId, initial = null, disabled, onFailed }: Props) {
  const look = useNotebook()
  /** What was stored since it was opened; until then it is as it was loaded, which may still be on its way. */
  const [felt, setFelt] = useState<number | null>()
  const stored = felt === undefined ? initial : felt
  // By itself: where this workout has gone from the screen, no other one's row would say why it failed.
  const feels = useLastPress<number | null>(`feel of ${sessionId}`, {
    failed: 'Could not save this. Check your connection and try again.',
    stored: (_, value) => setFelt(value),
  })
  const feel = feels.shown(sessionId, stored)
  const error = feels.errorOf(sessionId)
  const tell = useEffectEvent((problem: string) => onFailed?.(problem))
  useEffect(() => {
    if (error) tell(error)
  }, [error])

  /** Of several taps the last one counts. */
  const choose = (value: number) => {
    const isSaving = feel !== stored
    if (isSaving && value === feel) return
    tap()
    const next = !isSaving && value === feel ? null : value
    void feels.press(sessionId, stored, next, (wanted) => setFeel(sessionId, wanted))
  }
  return (
    <View style={styles.column}>
      {!onFailed && (
        <Text style={face(look, 'medium', 13.5, { lineHeight: 18, color: look.inkSoft })}>{HOW_IT_FELT}</Text>
      )}
      <ChipRow>
        {FEELS.map(({ value, word }) => (
          <Chip
            key={value}
            small
            label={word}
            saving={feel !== stored && feel === value}
            selected={feel === value}
            disabled={disabled}
            onPress={() => choose(value)}
          />
        ))}
      </ChipRow>
      <ErrorLine text={onFailed ? null : error} />
    </View>
  )
}

const styles = StyleSheet.create({
  column: { gap: 8 },
})
