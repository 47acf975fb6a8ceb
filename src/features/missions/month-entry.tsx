import { StyleSheet, View } from 'react-native'
import { useLoad } from '@/core/data/use-load'
import { useToday } from '@/core/day/use-today'
import { face, kicker, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { Icon } from '@/ui/icon'
import { Card } from '@/ui/notebook-kit'
import { Pressable } from '@/ui/pressable'
import { go, Soft } from '@/ui/screen-kit'
import { missionsQuiet } from './missions-store'
import { loadThemeForToday, monthlyMissionsOn } from './themes-store'

async function load(uid: string, day: string) {
  const [on, quiet, theme] = await Promise.all([monthlyMissionsOn(), missionsQuiet(uid), loadThemeForToday(day)])
  return on && !quiet && theme ? theme.title : null
}

/** One line above the plans that leads to the month's missions. */
export function MonthEntry({ uid }: { uid: string }) {
  const look = useNotebook()
  const today = useToday()
  const key = uid ? `month-entry:${uid}:${today}` : null
  const { data: title } = useLoad(key, () => load(uid, today), ['mood_checkins', 'journal_entries'])
  if (!title) return null
  return (
    <Pressable role="link" aria-label={`This month: ${title}. Missions`} onPress={() => go('/missions')}>
      <Card style={styles.row}>
        <Icon name="calendar-outline" size={20} color={look.amberText} />
        <View style={styles.words}>
          <Text style={kicker(look)}>This month</Text>
          <Text numberOfLines={1} style={face(look, 'semibold', 15, { lineHeight: 21 })}>
            {title}
          </Text>
        </View>
        <Soft text="Missions" />
      </Card>
    </Pressable>
  )
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: 12 },
  words: { flex: 1, gap: 2 },
})
