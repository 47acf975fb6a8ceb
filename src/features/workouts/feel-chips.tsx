import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { failureWords } from '@/core/data/failure-words'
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
  const [feel, setFelt] = useState(initial)
  const [saving, setSaving] = useState<number | null>(null)
  const [error, setError] = useState<string | null>(null)

  const choose = async (value: number) => {
    if (saving !== null) return
    const next = value === feel ? null : value
    tap()
    setSaving(value)
    setError(null)
    const saved = await setFeel(sessionId, next)
    setSaving(null)
    if (saved.state === 'ready') return setFelt(next)
    const problem = failureWords(saved, 'Could not save this. Check your connection and try again.')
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
