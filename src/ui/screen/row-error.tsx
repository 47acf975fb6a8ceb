import { StyleSheet, View } from 'react-native'
import { useOnceStill } from '../use-once-still'
import { ErrorLine } from './words'

/** Whoever hears nothing presses again, and takes the sentence away before it has come. */
const SOON_MS = 1000

/**
 * Why a row's own last press failed. It comes once nobody has pressed anything for a moment, and leaves its room for as long
 * when the row is pressed again: the rows below it would move under a finger that goes on down the list.
 */
export function RowError({ text }: { text: string | null }) {
  const room = useOnceStill(text, SOON_MS)
  if (room === null) return null
  return (
    <View aria-hidden={text === null} style={text === null && styles.gone}>
      <ErrorLine text={text ?? room} />
    </View>
  )
}

const styles = StyleSheet.create({ gone: { opacity: 0 } })
