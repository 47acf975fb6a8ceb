import { StyleSheet, View } from 'react-native'
import { shortDay } from '@/core/days'
import { useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { feelFace, feelLabel } from '@/features/skincare/skin-words'
import { Icon } from '@/ui/icon'
import { Card } from '@/ui/notebook-kit'
import { MonthGrid, WeekDot } from '@/ui/screen-kit'
import type { MonthDay } from './month-rules'

type Props = { month: string; today: string; days: MonthDay[]; onOpen: (day: string) => void }

/** The month with a dot for each routine that was run, how the skin felt, and whether it was photographed. */
export function MonthCalendar({ month, today, days, onOpen }: Props) {
  const look = useNotebook()
  const dayOf = new Map(days.map((day) => [day.date, day]))
  const say = (day: string) => {
    const { runs = [], skin = null, photos = 0 } = dayOf.get(day) ?? {}
    return [
      shortDay(day),
      runs.length > 0 && (runs.length === 1 ? '1 routine' : `${runs.length} routines`),
      skin && `skin felt ${(feelLabel(skin.feel) ?? 'Okay').toLowerCase()}`,
      photos > 0 && (photos === 1 ? '1 skin photo' : `${photos} skin photos`),
    ]
      .filter(Boolean)
      .join(', ')
  }
  const marks = (day: string) => {
    const { runs = [], skin = null, photos = 0 } = dayOf.get(day) ?? {}
    return (
      <View style={styles.marks}>
        <View style={styles.dots}>
          {runs.map(({ id, finished }) => (
            <WeekDot key={id} mark={{ date: day, isToday: false, mark: finished ? 'done' : 'some' }} />
          ))}
        </View>
        {(skin || photos > 0) && (
          <View style={styles.skin}>
            {skin && (
              <Text maxFontSizeMultiplier={1.2} style={styles.face}>
                {feelFace(skin.feel)}
              </Text>
            )}
            {photos > 0 && <Icon name="camera-outline" size={12} color={look.inkFaint} />}
          </View>
        )}
      </View>
    )
  }
  return (
    <Card>
      <MonthGrid month={month} today={today} last={today} onPick={onOpen} under={marks} say={say} />
    </Card>
  )
}

const styles = StyleSheet.create({
  marks: { alignItems: 'center', gap: 2, paddingBottom: 4 },
  dots: { maxWidth: 40, flexDirection: 'row', flexWrap: 'wrap', justifyContent: 'center', gap: 3 },
  skin: { flexDirection: 'row', alignItems: 'center', gap: 2 },
  face: { fontSize: 12, lineHeight: 16 },
})
