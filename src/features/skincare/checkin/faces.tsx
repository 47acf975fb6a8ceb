import { StyleSheet, View } from 'react-native'
import { dateWords } from '@/core/date-words'
import { shiftDay, WEEKDAYS, weekdayOf } from '@/core/days'
import { face, kicker, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { select } from '@/ui/haptics'
import { PressableScale } from '@/ui/motion/press'
import type { SkinCheckin } from '../records'
import { FEELS, feelFace, feelLabel } from '../skin-words'

type FacesProps = { value: number | null; onPick: (feel: number) => void; disabled: boolean }

/** Five faces, from rough to great. */
export function Faces({ value, onPick, disabled }: FacesProps) {
  const look = useNotebook()
  return (
    <View role="group" aria-label="How does your skin feel today?" style={styles.faces}>
      {FEELS.map((feel) => {
        const chosen = feel.value === value
        return (
          <PressableScale
            key={feel.value}
            scaleTo={0.92}
            role="button"
            aria-label={feel.label}
            aria-selected={chosen}
            aria-disabled={disabled}
            disabled={disabled}
            onPress={() => {
              select()
              onPick(feel.value)
            }}
            style={[styles.tile, chosen && { borderColor: look.ink, backgroundColor: look.raised }]}
          >
            <Text allowFontScaling={false} style={styles.face}>
              {feel.face}
            </Text>
            <Text
              numberOfLines={2}
              maxFontSizeMultiplier={1.15}
              style={face(look, chosen ? 'bold' : 'medium', 11.5, {
                ...styles.label,
                color: chosen ? look.ink : look.inkSoft,
              })}
            >
              {feel.label}
            </Text>
          </PressableScale>
        )
      })}
    </View>
  )
}

/** The last seven days, today at the end. */
export function WeekFaces({ today, days }: { today: string; days: readonly SkinCheckin[] }) {
  const look = useNotebook()
  return (
    <View style={styles.week}>
      <Text style={kicker(look)}>This week</Text>
      <View style={styles.days}>
        {[6, 5, 4, 3, 2, 1, 0].map((ago) => {
          const date = shiftDay(today, -ago)
          const feel = days.find(({ localDate }) => localDate === date)?.feel ?? 0
          const shown = feelFace(feel)
          return (
            <View
              key={date}
              accessible
              role="img"
              aria-label={`${dateWords(date, 'longDay')}, ${feelLabel(feel) ?? 'no note'}`}
              style={styles.day}
            >
              <View style={styles.mark}>
                {shown ? (
                  <Text allowFontScaling={false} style={styles.small}>
                    {shown}
                  </Text>
                ) : (
                  <View style={[styles.ring, { borderColor: ago === 0 ? look.inkSoft : look.lineStrong }]} />
                )}
              </View>
              <Text
                style={face(look, ago === 0 ? 'bold' : 'medium', 11, {
                  lineHeight: 14,
                  color: ago === 0 ? look.ink : look.inkFaint,
                })}
              >
                {WEEKDAYS[weekdayOf(date)]?.charAt(0)}
              </Text>
            </View>
          )
        })}
      </View>
    </View>
  )
}

const styles = StyleSheet.create({
  faces: { flexDirection: 'row', marginHorizontal: -4 },
  tile: {
    flex: 1,
    alignItems: 'center',
    gap: 3,
    paddingVertical: 8,
    paddingHorizontal: 2,
    borderWidth: 1.5,
    borderColor: 'transparent',
    borderRadius: 14,
  },
  face: { fontSize: 27, lineHeight: 36 },
  label: { lineHeight: 15, textAlign: 'center' },
  week: { gap: 10 },
  days: { flexDirection: 'row' },
  day: { flex: 1, alignItems: 'center', gap: 4 },
  mark: { height: 26, justifyContent: 'center' },
  small: { fontSize: 19, lineHeight: 26 },
  ring: { width: 18, height: 18, borderRadius: 9, borderWidth: 1.5 },
})
