import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { useNow } from '@/core/day/use-today'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { Card, CardHead, PrintedButton, QuietButton } from '@/ui/notebook-kit'
import { ErrorLine } from '@/ui/screen-kit'
import { endFast, type Fast } from '../fasts-store'
import { clock } from '../health-rules'
import { fastingLine, fastStage, hms, reachedLine } from '../tool-rules'
import { hasArrived } from '../tool-writes'
import { useTap } from './use-tools'

type Props = { uid: string; fast: Fast; reload: () => Promise<unknown> }

/** A fast that runs, to the second. After a day it asks how it feels. */
export function RunningFast({ uid, fast, reload }: Props) {
  const look = useNotebook()
  const action = useTap(uid, 'fasts')
  const [goesOn, setGoesOn] = useState(false)
  const seconds = Math.max(0, (useNow(1000) - Date.parse(fast.started_at)) / 1000)
  const minutes = Math.floor(seconds / 60)
  const reached = reachedLine(minutes, fast.target_min)
  const asks = fastStage(minutes) !== 'running' && !goesOn
  const line = face(look, 'regular', 14, { color: look.inkSoft, lineHeight: 20 })

  const end = async () => {
    if (!(await action.run('end', () => endFast(fast.id), { after: reload }))) await reload()
  }
  return (
    <Card>
      <CardHead title={`Since ${clock(fast.started_at)}`} />
      <Text style={face(look, 'heavy', 40, styles.time)}>{hms(seconds)}</Text>
      <Text style={line}>{fastingLine(minutes)}</Text>
      {reached && <Text style={face(look, 'semibold', 14, { lineHeight: 20 })}>{reached}</Text>}
      {asks && (
        <Text style={[line, styles.question]}>How are you feeling? You can end your fast here, or keep going.</Text>
      )}
      <View style={styles.buttons}>
        <PrintedButton once icon="restaurant-outline" label="End fast" loading={action.busy !== null} onPress={end} />
        {asks && <QuietButton label="Keep going" onPress={() => setGoesOn(true)} />}
      </View>
      <ErrorLine text={hasArrived(action, ['start', 'end'], true) ? null : action.error} />
    </Card>
  )
}

const styles = StyleSheet.create({
  time: { lineHeight: 50, letterSpacing: -1, fontVariant: ['tabular-nums'] },
  question: { marginTop: 12 },
  buttons: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: 12, marginTop: 14 },
})
