import { StyleSheet } from 'react-native'
import { useKeptText } from '@/core/data/use-kept-text'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import type { TodayFacts } from '@/core/places'
import { Card, CardHead } from '@/ui/notebook/card'
import { Pressable } from '@/ui/pressable'
import { opening } from '@/ui/screen/open-path'
import { LinkText } from '@/ui/screen/words'

/** The day's one small idea. Put away, it stays so until tomorrow. */
export function SuggestionCard({ uid, date, suggestion }: Pick<TodayFacts, 'uid' | 'date' | 'suggestion'>) {
  const look = useNotebook()
  const [putAwayOn, putAway] = useKeptText(`wendlow:suggest:dismissed:${uid}`)
  if (!suggestion || putAwayOn === undefined || putAwayOn === date) return null
  return (
    <Card>
      <CardHead title="Something that might help" />
      <Pressable role="link" onPress={opening(suggestion.href)} style={styles.idea}>
        <Text style={face(look, 'semibold', 16, { lineHeight: 22 })}>{suggestion.text}</Text>
      </Pressable>
      <LinkText label="Not today" tone="quiet" onPress={() => putAway(date)} style={styles.decline} />
    </Card>
  )
}

const styles = StyleSheet.create({
  idea: { marginTop: -11, paddingVertical: 11 },
  decline: { alignSelf: 'flex-start', marginTop: 4 },
})
