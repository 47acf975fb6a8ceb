import { StyleSheet, View } from 'react-native'
import Svg, { Path } from 'react-native-svg'
import { useLoad } from '@/core/data/use-load'
import { face, kicker, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { useT } from '@/core/look/texts'
import { hasPath } from '@/core/paths'
import type { TodayFacts } from '@/core/places'
import { isUnpleasant } from '@/features/moods/prompt-rules'
import { useFontScale } from '@/platform/text-size'
import { Card } from '@/ui/notebook-kit'
import { Pressable } from '@/ui/pressable'
import { opening } from '@/ui/screen/open-path'
import { go, LinkText } from '@/ui/screen-kit'
import { accentOf, isSolid } from './accent-rules'
import { promptOf } from './mission-rules'
import { MonthArt } from './month-art'
import { loadThemeForToday, monthlyMissionsOn, monthNoteOn } from './themes-store'

const load = async (day: string) => {
  const [note, missions, theme] = await Promise.all([monthNoteOn(), monthlyMissionsOn(), loadThemeForToday(day)])
  return { theme: note ? theme : null, missions }
}

/** What the month is about, with a line to write from. It keeps away from hard days. */
export function MonthNote({ date, family, moodKnown }: TodayFacts) {
  const look = useNotebook()
  const tr = useT()
  const { data } = useLoad(`month-note:${date}`, () => load(date))
  const theme = data?.theme
  if (!theme || !moodKnown || isUnpleasant(family)) return null
  const accent = accentOf(theme, look)
  const prompt = promptOf(theme, date)
  return (
    <Card>
      <View style={styles.row}>
        <View style={styles.words}>
          <View style={styles.head}>
            <Ribbon text={tr(`month.${Number(theme.month.slice(5, 7)) || 1}`)} accent={accent} />
            <Text role="heading" aria-level={2} style={[kicker(look), styles.title]}>
              {theme.title}
            </Text>
          </View>
          {prompt && (
            <Pressable role="button" hitSlop={12} onPress={opening(`/diary?q=${encodeURIComponent(prompt)}`)}>
              <Text style={face(look, 'medium', 15, { lineHeight: 20 })}>{prompt}</Text>
            </Pressable>
          )}
          {data.missions && hasPath('/missions') && (
            <LinkText tone="quiet" label={`${tr('monthNote.missions')} ›`} onPress={() => go('/missions')} />
          )}
        </View>
        <MonthArt artKey={theme.artKey ?? theme.slug} accent={accent} size={44} />
      </View>
    </Card>
  )
}

function Ribbon({ text, accent }: { text: string; accent: string }) {
  const look = useNotebook()
  const height = 18 * useFontScale()
  const solid = isSolid(accent, look)
  return (
    <View style={[styles.ribbon, { height }]}>
      <View
        style={[
          styles.band,
          { height },
          solid ? { backgroundColor: accent } : [styles.outline, { borderColor: accent }],
        ]}
      >
        <Text style={[kicker(look), { color: solid ? look.sheet : accent }]}>{text}</Text>
      </View>
      {solid && (
        <Svg width={8} height={height} viewBox="0 0 8 22" preserveAspectRatio="none" aria-hidden>
          <Path d="M0 0H8L3 11L8 22H0Z" fill={accent} />
        </Svg>
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: 12 },
  words: { flex: 1, gap: 4 },
  head: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', columnGap: 10 },
  title: { flexShrink: 1 },
  ribbon: { flexDirection: 'row', alignSelf: 'flex-start' },
  band: { justifyContent: 'center', paddingHorizontal: 8 },
  outline: { borderLeftWidth: 2 },
})
