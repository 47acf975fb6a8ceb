import { StyleSheet, View } from 'react-native'
import { face, kicker, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { moodEmoji } from '@/features/moods/mood-rules'
import { useFontScale } from '@/platform/text-size'
import { Gliding } from '@/ui/motion/gliding'
import { PressableScale, Skeleton } from '@/ui/motion/press'
import { rise } from '@/ui/motion/tokens'
import { Card } from '@/ui/notebook/card'
import { PrintedButton } from '@/ui/notebook/printed-button'
import { opening } from '@/ui/screen/open-path'
import { LinkText } from '@/ui/screen/words'
import { LoadError } from '@/ui/states'
import type { TodayView } from './use-today-view'

/** The day's diary page: how it begins, or a question to begin it with. */
export function PageCard({ today }: { today: TodayView }) {
  const look = useNotebook()
  const fontScale = useFontScale()
  const { pages, page, prompt, heavy } = today
  const { loading, failed } = today.data.journal
  const broken = pages === null && !page && failed
  const open = opening(page?.preview ? '/diary' : `/diary?q=${encodeURIComponent(prompt)}`)
  const emoji = moodEmoji(page?.mood)
  return (
    <Gliding entering={rise(1)}>
      <PressableScale role="link" onPress={open}>
        <Card ruled={!broken}>
          <View style={[styles.head, { height: 1 + 24 * fontScale }]}>
            <Text style={kicker(look)}>Today's page</Text>
            {emoji && <Text style={styles.mood}>{emoji}</Text>}
          </View>
          {broken ? (
            <View style={styles.failed}>
              <LoadError compact title="Couldn't load today's page" onRetry={today.reload} />
            </View>
          ) : pages === null && !page && loading ? (
            <View style={styles.loading}>
              <Skeleton height={14} width="86%" radius={7} />
              <Skeleton height={14} width="52%" radius={7} />
            </View>
          ) : page?.preview ? (
            <>
              <Text numberOfLines={3} style={face(look, 'regular', 16, styles.text)}>
                {page.preview}
              </Text>
              <Text style={face(look, 'semibold', 13.5, { ...styles.on, color: look.amberText })}>
                Continue writing
              </Text>
            </>
          ) : (
            <>
              <Text style={face(look, 'medium', 18, styles.text)}>{prompt}</Text>
              <View style={styles.actions}>
                <PrintedButton label="Write today" icon="create-outline" onPress={() => open?.()} />
                {!heavy && (
                  <LinkText label="Another question" tone="quiet" onPress={today.anotherPrompt} style={styles.other} />
                )}
              </View>
            </>
          )}
        </Card>
      </PressableScale>
    </Gliding>
  )
}

const styles = StyleSheet.create({
  head: { flexDirection: 'row', justifyContent: 'space-between' },
  mood: { fontSize: 18, lineHeight: 20, marginTop: -3 },
  // With the head's height it stands on the card's rules.
  text: { lineHeight: 26 },
  failed: { marginTop: 4, marginBottom: 2 },
  loading: { gap: 12, marginTop: 9, marginBottom: 56 },
  on: { marginTop: 8, lineHeight: 18 },
  actions: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', columnGap: 18, rowGap: 12, marginTop: 8 },
  other: { alignSelf: 'center' },
})
