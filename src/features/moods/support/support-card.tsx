import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { useKeptText } from '@/core/data/use-kept-text'
import { DAY_MS } from '@/core/days'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import type { TodayFacts } from '@/core/places'
import { Card, CardHead } from '@/ui/notebook/card'
import { QuietButton } from '@/ui/notebook/quiet-button'
import { LinkText } from '@/ui/screen/words'
import { HelpSheet } from './help-sheet'

const WEEK_MS = 7 * DAY_MS

/** On a heavy day, the way to somebody who listens. Put away, it comes back after a week at the earliest. */
export function SupportCard({ uid, holdSupport }: TodayFacts) {
  const look = useNotebook()
  const [hiddenUntil, hideUntil] = useKeptText(`wendlow:support:hiddenUntil:${uid}`)
  const [shownAt] = useState(() => Date.now())
  const [talking, setTalking] = useState(false)
  const talk = (isOpen: boolean) => {
    setTalking(isOpen)
    holdSupport(isOpen)
  }
  if (hiddenUntil === undefined || Number(hiddenUntil) > shownAt) return null
  return (
    <Card>
      <CardHead title="For a heavy day" />
      <Text style={face(look, 'regular', 15, { ...styles.line, color: look.inkSoft })}>
        If today is heavy, you don't have to carry it alone.
      </Text>
      <View style={styles.row}>
        <QuietButton label="Talk to someone now" onPress={() => talk(true)} />
        <LinkText
          label="Not now"
          tone="quiet"
          onPress={() => hideUntil(String(Date.now() + WEEK_MS))}
          style={styles.decline}
        />
      </View>
      <HelpSheet visible={talking} onClose={() => talk(false)} />
    </Card>
  )
}

const styles = StyleSheet.create({
  line: { lineHeight: 21 },
  row: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: 16, marginTop: 12 },
  decline: { alignSelf: 'center' },
})
