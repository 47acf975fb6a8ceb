import { StyleSheet, View } from 'react-native'
import { useToday } from '@/core/day/use-today'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { Icon } from '@/ui/icon'
import { Card, CardHead } from '@/ui/notebook-kit'
import { Soft } from '@/ui/screen-kit'
import { LoadError } from '@/ui/states'
import { findPatterns, MIN_DAYS, type Pattern } from './pattern-rules'
import { usePatternDays } from './use-pattern-days'

const ABOUT =
  'What tended to go with your better and lower days, from your own pages and check ins. Worked out on this phone, with no AI. A pattern, not a cause.'
const HEAVY = 'Today sounds heavy, so patterns can wait. They will be here tomorrow.'
const NOTHING = `Nothing clear yet. A pattern shows once there are at least ${MIN_DAYS} days with something, like 7 hours of sleep, and ${MIN_DAYS} without it, each with a mood.`

/** What went with the better and the lower days of the last three months. */
export function PatternsCard({ uid }: { uid: string }) {
  const today = useToday()
  const load = usePatternDays(uid, today)
  const heavy = load.data?.heavyOn === today
  const patterns = load.data && !heavy ? findPatterns(load.data.days) : []
  return (
    <Card style={styles.card}>
      <CardHead title="Patterns" />
      <Soft text={ABOUT} />
      {load.failed && !load.data ? (
        <LoadError compact title="Couldn't work out your patterns" onRetry={load.reload} />
      ) : (
        load.data && patterns.length === 0 && <Soft text={heavy ? HEAVY : NOTHING} />
      )}
      {patterns.map((pattern) => (
        <PatternRow key={pattern.key} pattern={pattern} />
      ))}
    </Card>
  )
}

function PatternRow({ pattern: { text, detail, better } }: { pattern: Pattern }) {
  const look = useNotebook()
  return (
    <View style={styles.row}>
      <Icon
        name={better ? 'sunny-outline' : 'cloud-outline'}
        size={20}
        color={better ? look.amberText : look.inkSoft}
        style={styles.icon}
      />
      <View style={styles.words}>
        <Text style={face(look, 'medium', 15, { lineHeight: 21 })}>{text}</Text>
        <Text style={face(look, 'regular', 12.5, { lineHeight: 17, color: look.inkSoft })}>{detail}</Text>
      </View>
    </View>
  )
}

const styles = StyleSheet.create({
  card: { gap: 12 },
  row: { flexDirection: 'row', gap: 12 },
  icon: { marginTop: 1 },
  words: { flex: 1, gap: 2 },
})
