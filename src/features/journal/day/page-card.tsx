import { StyleSheet, View } from 'react-native'
import { htmlToPreview } from '@/core/day/diary-text'
import { face, kicker, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { isMood, MOOD_LABEL, moodEmoji } from '@/features/moods/mood-rules'
import { PressableScale, Skeleton } from '@/ui/motion/press'
import { Card, PrintedButton } from '@/ui/notebook-kit'
import { WillSyncTag } from '@/ui/offline-notices'
import { opening } from '@/ui/screen/open-path'
import type { DayPage } from './day-store'

type Props = {
  date: string
  page: DayPage | null
  /** The page waits on this phone to be sent. */
  waiting: boolean
  /** What stands on a page without words; null while nobody knows. */
  invitation: string | null
}

/** How the day's diary page begins, or what there is to begin it with. */
export function PageCard({ date, page, waiting, invitation }: Props) {
  const look = useNotebook()
  const open = opening(`/diary?date=${date}`)
  const preview = htmlToPreview(page?.content)
  return (
    <PressableScale role="link" disabled={!open} onPress={open}>
      <Card ruled>
        <View style={styles.head}>
          <Text style={kicker(look)}>Your page</Text>
          {waiting ? <WillSyncTag /> : page?.mood && <MoodWords mood={page.mood} />}
        </View>
        {preview ? (
          <>
            <Text numberOfLines={3} style={face(look, 'regular', 16, styles.text)}>
              {preview}
            </Text>
            {open && (
              <Text style={face(look, 'semibold', 13.5, { ...styles.on, color: look.amberText })}>
                Continue writing
              </Text>
            )}
          </>
        ) : (
          <>
            {invitation === null ? (
              <Skeleton width="70%" height={14} radius={7} style={styles.unknown} />
            ) : (
              <Text style={face(look, 'medium', 18, styles.text)}>{invitation}</Text>
            )}
            {open && (
              <PrintedButton label="Write about this day" icon="create-outline" onPress={open} style={styles.write} />
            )}
          </>
        )}
      </Card>
    </PressableScale>
  )
}

function MoodWords({ mood }: { mood: string }) {
  const look = useNotebook()
  const words = [moodEmoji(mood), isMood(mood) ? MOOD_LABEL[mood] : mood].filter(Boolean).join(' ')
  return (
    <Text numberOfLines={1} style={face(look, 'semibold', 13, styles.mood)}>
      {words}
    </Text>
  )
}

const styles = StyleSheet.create({
  head: { flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between', gap: 12, minHeight: 18 },
  mood: { flexShrink: 1, lineHeight: 18 },
  // On the card's rules.
  text: { marginTop: 7, lineHeight: 26 },
  unknown: { marginTop: 13, marginBottom: 6 },
  on: { marginTop: 8, lineHeight: 18 },
  write: { marginTop: 14 },
})
