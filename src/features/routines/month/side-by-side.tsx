import { StyleSheet, View } from 'react-native'
import { shortDay } from '@/core/days'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { Icon } from '@/ui/icon'
import { Card, CardHead, Rule } from '@/ui/notebook-kit'
import { Pressable } from '@/ui/pressable'
import { Soft } from '@/ui/screen-kit'
import { besideLine, type MonthDay, skinWords } from './month-rules'

const NOT_LOADED: Record<string, string> = {
  'skin notes': "Skin notes didn't load this time.",
  'photo counts': "Photos didn't load this time.",
  sleep: "Sleep didn't load this time.",
  mood: "Mood didn't load this time.",
}

type Props = { days: MonthDay[]; notLoaded: string[]; onOpen: (day: string) => void }

/** What was written down, day by day, with the day's sleep and mood beside it. */
export function SideBySide({ days, notLoaded, onOpen }: Props) {
  const look = useNotebook()
  const soft = face(look, 'regular', 13.5, { color: look.inkSoft, lineHeight: 19 })
  const told = days.filter(({ runs, skin }) => runs.length > 0 || skin).reverse()
  return (
    <Card>
      <CardHead title="Side by side" />
      <View style={styles.words}>
        <Text style={soft}>As you wrote it, side by side. Wendlow doesn't read anything into it.</Text>
        {notLoaded.map((part) => (
          <Text key={part} style={[soft, { color: look.inkFaint }]}>
            {NOT_LOADED[part]}
          </Text>
        ))}
        {told.length === 0 && !notLoaded.includes('skin notes') && (
          <Text style={soft}>Nothing written down for this month.</Text>
        )}
      </View>
      {told.map((day, place) => (
        <View key={day.date}>
          {place > 0 && <Rule />}
          <SideRow day={day} onOpen={() => onOpen(day.date)} />
        </View>
      ))}
    </Card>
  )
}

function SideRow({ day, onOpen }: { day: MonthDay; onOpen: () => void }) {
  const look = useNotebook()
  const beside = besideLine(day)
  const skin = skinWords(day)
  return (
    <Pressable
      role="button"
      aria-label={[`Open ${shortDay(day.date)}`, ...day.runs.map(({ text }) => text), skin, beside]
        .filter(Boolean)
        .join('. ')}
      onPress={onOpen}
      style={({ pressed }) => [styles.row, pressed && styles.pressed]}
    >
      <View style={styles.lines}>
        <Text style={face(look, 'semibold', 13, { color: look.inkSoft, lineHeight: 18 })}>{shortDay(day.date)}</Text>
        {day.runs.map(({ id, emoji, text }) => (
          <Text key={id} style={face(look, 'medium', 14.5, { lineHeight: 20 })}>{`${emoji} ${text}`}</Text>
        ))}
        {skin && <Text style={face(look, 'regular', 14, { lineHeight: 20 })}>{skin}</Text>}
        {beside !== '' && <Soft size={13} text={beside} />}
      </View>
      <Icon name="chevron-forward" size={16} color={look.inkFaint} />
    </Pressable>
  )
}

const styles = StyleSheet.create({
  words: { gap: 4, marginBottom: 4 },
  row: { flexDirection: 'row', alignItems: 'center', gap: 10, paddingVertical: 2 },
  lines: { flex: 1, gap: 2 },
  pressed: { opacity: 0.6 },
})
