/*
 * Puts the text that apiReference returns on a titled card, monospaced and selectable so that it
 * can be copied, and passed through AsWritten; the card keeps no state, and the reference is asked
 * for anew with each render.
 */
import { StyleSheet } from 'react-native'
import { useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { AsWritten } from '@/platform/shared-page'
import { Card } from '@/ui/notebook-kit'
import { apiReference } from './api-reference'
import { CardTitle } from './card-title'

/** All that a bot's own program has to know, to copy from. */
export function CodeCard() {
  const look = useNotebook()
  return (
    <Card style={styles.card}>
      <CardTitle text="For your code" />
      <Text selectable style={[styles.code, { color: look.inkSoft }]}>
        <AsWritten>{apiReference()}</AsWritten>
      </Text>
    </Card>
  )
}

const styles = StyleSheet.create({
  card: { gap: 10 },
  code: { fontFamily: 'monospace', fontSize: 12.5, lineHeight: 19 },
})
