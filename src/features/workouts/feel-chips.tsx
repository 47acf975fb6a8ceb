import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { failureWords } from '@/core/data/failure-words'
import { makeLastPress } from '@/core/data/last-press'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { FEELS } from '@/features/health/tool-rules'
import { tap, warn } from '@/ui/haptics'
import { Chip } from '@/ui/notebook/chip'
import { ErrorLine } from '@/ui/screen/words'
import { ChipRow } from '@/ui/screen-kit'
import { setFeel } from './quick-log'

type Props = {
  sessionId: string
  initial?: number | null
  /** Where the question stands beside it: says there, too, why an answer wasn't saved. */
  onFailed?: (problem: string) => void
}

export const HOW_IT_FELT = 'How did it feel?'

/** Asks how a saved activity felt. Give it the session's id as its key. */
export function FeelChips({ sessionId, initial = null, onFailed }: Props) {
  const look = useNotebook()
  /** What was pressed here; until then it is as stored, which may still be on its way. */
  const [felt, setFelt] = useState<number | null>()
  const feel = felt === undefined ? initial : felt
  const [saving, setSaving] = useState<number | null>(null)
  const [error, setError] = useState<string | null>(null)
  const [press] = useState(() => makeLastPress<number | null>())

  /** Of several taps the last one counts. */
  const choose = async (value: number) => {
    if (saving === value) return
    const next = saving === null && value === feel ? null : value
    tap()
    setSaving(value)
    setError(null)
    let problem: string | null = null
    const stored = await press(sessionId, feel, next, async (wanted) => {
      const saved = await setFeel(sessionId, wanted)
      problem =
        saved.state === 'ready'
          ? null
          : failureWords(saved, 'Could not save this. Check your connection and try again.')
      return problem === null
    })
    if (stored === undefined) return
    setSaving(null)
    setFelt(stored)
    if (problem === null) return
    if (onFailed) return onFailed(problem)
    warn()
    setError(problem)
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
            saving={saving === value}
            selected={feel === value}
            onPress={() => choose(value)}
          />
        ))}
      </ChipRow>
      <ErrorLine text={error} />
    </View>
  )
}

const styles = StyleSheet.create({
  column: { gap: 8 },
})
