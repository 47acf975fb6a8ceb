import { StyleSheet, View } from 'react-native'
import { kicker, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { type Translator, useT } from '@/core/look/texts'
import { Gliding } from '@/ui/motion/gliding'
import { CountUp, rise } from '@/ui/motion-kit'
import { Card, ProgressBar } from '@/ui/notebook-kit'
import type { DaySummary } from './list-rules'

/** How today goes; without a summary there are no habits yet, and the first one is being made. */
export function SummaryCard({ summary }: { summary: DaySummary | null }) {
  const t = useT()
  const look = useNotebook()
  const allDone = !!summary && summary.owed > 0 && summary.done === summary.owed
  return (
    <Gliding entering={rise(0)}>
      <Card>
        <View style={styles.row}>
          <View style={styles.words}>
            <Text role="heading" aria-level={2} style={kicker(look)}>
              {t(summary ? 'habits.today' : 'habits.getStarted')}
            </Text>
            {summary ? (
              <View style={styles.count}>
                <CountUp value={summary.done} from={summary.done} style={[styles.number, { color: look.ink }]} />
                <Text style={[styles.of, { color: look.inkSoft }]}>{t('habits.ofDone', { n: summary.owed })}</Text>
              </View>
            ) : (
              <Text style={[styles.title, { color: look.ink }]}>{t('habits.first.title')}</Text>
            )}
            <Text style={[styles.line, { color: look.inkSoft }]}>
              {summary ? summaryLine(t, summary) : t('habits.first.sub')}
            </Text>
          </View>
          <Text aria-hidden style={styles.emoji}>
            {summary ? (allDone ? '🎉' : '✅') : '🌱'}
          </Text>
        </View>
        {summary && (
          <ProgressBar
            pct={summary.owed ? Math.round((summary.done / summary.owed) * 100) : 0}
            height={8}
            style={styles.bar}
          />
        )}
      </Card>
    </Gliding>
  )
}

function summaryLine(t: Translator, { done, skipped, owed }: DaySummary): string {
  if (owed === 0) return t(skipped > 0 ? 'habits.allSkipped' : 'habits.noneDue')
  const line =
    done === owed ? t('habits.allDone') : done === 0 ? t('habits.tapRing') : t('habits.toGo', { n: owed - done })
  return skipped > 0 ? `${line}  ·  ${t('habits.skipped', { n: skipped })}` : line
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: 12 },
  words: { flex: 1 },
  count: { flexDirection: 'row', alignItems: 'baseline', flexWrap: 'wrap', columnGap: 7, marginTop: 4 },
  number: { fontSize: 34, lineHeight: 40, fontWeight: '700', letterSpacing: -1 },
  of: { fontSize: 16, lineHeight: 22, fontWeight: '500' },
  title: { fontSize: 20, lineHeight: 26, fontWeight: '700', letterSpacing: -0.3, marginTop: 6 },
  line: { fontSize: 14, lineHeight: 20, marginTop: 2 },
  emoji: { fontSize: 32, lineHeight: 40 },
  bar: { marginTop: 14 },
})
