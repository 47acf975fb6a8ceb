import { StyleSheet, View } from 'react-native'
import { Text } from '@/core/look/text'
import { useT } from '@/core/look/texts'
import { useTheme } from '@/core/look/theme'
import { Icon } from '@/ui/icon'
import { CountUp } from '@/ui/motion/count-up'
import { Seal } from '@/ui/motion/seal'

type Props = {
  /** Null: nothing is known yet, and nothing is said. */
  run: { days: number; isWritten: boolean } | null
  opens: number
}

/** The writing streak that the server keeps. It counts up from the drawer's first opening on. */
export function StreakCard({ run, opens }: Props) {
  const palette = useTheme()
  const t = useT()
  const streak = run?.days ?? 0
  const figure = [styles.figure, { color: palette.ink }]
  return (
    <View style={[styles.card, { backgroundColor: palette.bg, borderColor: palette.border }]}>
      <View style={styles.row}>
        <View style={[styles.tile, { backgroundColor: palette.actionSoft }]}>
          <Icon name="flame" size={20} color={palette.action} />
        </View>
        <View style={styles.words}>
          <Text style={[styles.heading, { color: palette.inkFaint }]}>{t('sidebar.streak.title')}</Text>
          <View style={styles.count}>
            {run && (opens > 0 ? <CountUp value={streak} style={figure} /> : <Text style={figure}>{streak}</Text>)}
            <Text style={figure}>{run ? ` ${t(streak === 1 ? 'kept.unit.day' : 'kept.unit.days')}` : ' '}</Text>
          </View>
        </View>
        {opens > 0 && streak > 0 && <Seal value={streak} label={t('kept.unit.inARow')} size={56} />}
      </View>
      <Text numberOfLines={1} style={[styles.line, { color: palette.inkMid }]}>
        {run ? t(lineOf(run)) : ' '}
      </Text>
    </View>
  )
}

const lineOf = ({ days, isWritten }: NonNullable<Props['run']>) =>
  isWritten ? 'sidebar.streak.written' : days === 0 ? 'sidebar.streak.start' : 'sidebar.streak.going'

const styles = StyleSheet.create({
  card: {
    gap: 8,
    marginTop: 18,
    marginHorizontal: 18,
    padding: 14,
    borderWidth: 1,
    borderRadius: 16,
  },
  row: { flexDirection: 'row', alignItems: 'center', gap: 12 },
  tile: { width: 38, height: 38, borderRadius: 19, alignItems: 'center', justifyContent: 'center' },
  words: { flex: 1 },
  heading: { fontSize: 12, lineHeight: 16, fontWeight: '600' },
  count: { flexDirection: 'row' },
  figure: { fontSize: 18, lineHeight: 24, fontWeight: '700' },
  line: { fontSize: 12, lineHeight: 16 },
})
