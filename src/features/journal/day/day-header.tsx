/*
 * Draws the top of a day's page: the way back, the date as its heading, and an arrow to either
 * side in time. The caller decides which day is shown and what the arrows do; nothing is kept
 * here. The size of the heading is worked out from the window, the text scale and the length of
 * the date, so a change to the widths in the row has to be carried over to the constants below.
 */
import { StyleSheet, useWindowDimensions, View } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { dateWords } from '@/core/date-words'
import { face, kicker, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { IslamicDateLine } from '@/features/faith/islamic-date-line'
import { useFontScale } from '@/platform/text-size'
import { tap } from '@/ui/haptics'
import { Icon } from '@/ui/icon'
import { BackButton } from '@/ui/notebook-kit'
import { Pressable } from '@/ui/pressable'
import { goBack } from '@/ui/screen-kit'

type Props = {
  date: string
  isToday: boolean
  /** Without them the arrows rest. */
  onBefore?: () => void
  onAfter?: () => void
}

/** Says which day it is, and leads to the days beside it. */
export function DayHeader({ date, isToday, onBefore, onAfter }: Props) {
  const look = useNotebook()
  const { top } = useSafeAreaInsets()
  const title = dateWords(date, 'longDay')
  const size = useFittingSize(title)
  return (
    <View style={[styles.row, { backgroundColor: look.page, paddingTop: top + 12 }]}>
      <BackButton onPress={() => goBack('/')} />
      <View style={styles.words}>
        <Text style={kicker(look)}>{isToday ? 'Today' : 'The day'}</Text>
        <Text
          role="heading"
          aria-level={1}
          numberOfLines={2}
          style={face(look, 'bold', size, { lineHeight: Math.round(size * 1.25), letterSpacing: -0.3 })}
        >
          {title}
        </Text>
        <IslamicDateLine date={date} />
      </View>
      <View style={styles.arrows}>
        <Arrow icon="arrow-back" label="The day before" onPress={onBefore} />
        <Arrow icon="arrow-forward" label="The day after" onPress={onAfter} />
      </View>
    </View>
  )
}

/**
 * Points of the window's width that the title can't have. The row's padding takes 36 of them, its
 * two gaps 24 and the arrows 84, which leaves 42 for the back button.
 */
const ROOM_BESIDE = 186
/**
 * The width reckoned for one character, as a share of the font size.
 */
const SIGN_WIDTH = 0.585
const [SMALLEST, LARGEST] = [16, 21]

/** As large as "Wednesday 23 September" may be on one line. On a very small phone it takes two. */
function useFittingSize(title: string): number {
  const fontScale = useFontScale()
  const { width } = useWindowDimensions()
  // Divided by the font scale too, as the system enlarges the words after this size is set. For 22
  // characters at scale 1, a window of 430 gives 244 / 12.87, about 18.96.
  const fits = (width - ROOM_BESIDE) / (title.length * SIGN_WIDTH * fontScale)
  // Rounds down to half a point, so that rounding can't make the words too wide: 18.96 becomes
  // 18.5. The lower bound wins: a window of 390 gives 15.5, which is raised to 16, and the title
  // may then need its second line.
  return Math.max(SMALLEST, Math.min(LARGEST, Math.floor(fits * 2) / 2))
}

type ArrowProps = { icon: 'arrow-back' | 'arrow-forward'; label: string; onPress?: () => void }

/**
 * Without `onPress` it stays in its place, faded and disabled, so the title doesn't shift. The
 * touch area adds 3 points at the sides, which leaves 2 of the 8 between the arrows, so neither
 * takes the other's taps.
 */
function Arrow({ icon, label, onPress }: ArrowProps) {
  const look = useNotebook()
  return (
    <Pressable
      role="button"
      aria-label={label}
      aria-disabled={!onPress}
      disabled={!onPress}
      hitSlop={{ top: 8, bottom: 8, left: 3, right: 3 }}
      onPress={() => {
        tap()
        onPress?.()
      }}
      style={({ pressed }) => [
        styles.arrow,
        { backgroundColor: look.sheet, borderColor: look.lineStrong },
        pressed && styles.pressed,
        !onPress && styles.resting,
      ]}
    >
      <Icon name={icon} size={18} color={look.ink} />
    </Pressable>
  )
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: 12, paddingHorizontal: 18, paddingBottom: 12 },
  words: { flex: 1, gap: 1, marginVertical: -4 },
  arrows: { flexDirection: 'row', gap: 8 },
  arrow: { width: 38, height: 38, borderWidth: 1, borderRadius: 12, alignItems: 'center', justifyContent: 'center' },
  pressed: { opacity: 0.75, transform: [{ scale: 0.95 }] },
  resting: { opacity: 0.35 },
})
