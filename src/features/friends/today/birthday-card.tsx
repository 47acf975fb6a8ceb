import { StyleSheet, View } from 'react-native'
import { within } from '@/core/cut-text'
import { useLoad } from '@/core/data/use-load'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { hasPath } from '@/core/paths'
import type { TodayFacts } from '@/core/places'
import { Card, QuietButton } from '@/ui/notebook-kit'
import { Pressable } from '@/ui/pressable'
import { go } from '@/ui/screen-kit'
import { birthdayNear } from '../book/book-rules'
import { listBirthdays } from '../friends-store'

/** Tells of a birthday today or tomorrow, and offers a letter. */
export function BirthdayToday({ uid, date, quiet }: TodayFacts) {
  const look = useNotebook()
  const load = useLoad(uid && `birthdays:${uid}`, () => listBirthdays(uid), ['friend_pages'], 'birthdays')
  const near = load.data?.state === 'ready' ? birthdayNear(load.data.value, date) : null
  if (!near) return null
  const { page, today } = near
  const line = `🎂 ${today ? `It's ${page.name}'s birthday today.` : `${within(page.name)}'s birthday is tomorrow.`}`
  const openPage = () => go(`/friend/${page.id}`)
  if (quiet) {
    return (
      <Pressable role="button" onPress={openPage} style={styles.line}>
        <Text style={face(look, 'medium', 14.5, { lineHeight: 20, color: look.inkSoft })}>{line}</Text>
      </Pressable>
    )
  }
  return (
    <Card>
      <Text role="heading" aria-level={2} style={face(look, 'semibold', 17, { lineHeight: 23 })}>
        {line}
      </Text>
      <View style={styles.buttons}>
        {hasPath('/letters') && (
          <QuietButton label="Write a letter" icon="mail-outline" onPress={() => go('/letters?compose=1')} />
        )}
        <QuietButton label="Open page" onPress={openPage} />
      </View>
    </Card>
  )
}

const styles = StyleSheet.create({
  line: { minHeight: 44, justifyContent: 'center', marginBottom: 6 },
  buttons: { flexDirection: 'row', flexWrap: 'wrap', gap: 10, marginTop: 8 },
})
