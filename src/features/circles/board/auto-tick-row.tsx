import { useState } from 'react'
import { StyleSheet } from 'react-native'
import { SwitchRow } from '@/ui/notebook-kit'
import { ErrorLine } from '@/ui/screen-kit'
import { type HabitSource, SOURCE_WORDS } from '../habit-rules'
import { loadAutoTick, setAutoTick } from '../habit-ticks'
import { useCircleLoad } from '../use-circle-load'

/** Whether a log elsewhere in the app ticks the circle's habit. The phone keeps the answer. */
export function AutoTickRow({ circleId, source }: { circleId: string; source: HabitSource }) {
  const { data, change } = useCircleLoad(circleId, 'auto-tick', async (uid) => ({
    uid,
    on: await loadAutoTick(uid, circleId),
  }))
  const [failed, setFailed] = useState(false)
  if (!data) return null

  const turn = async (on: boolean) => {
    setFailed(false)
    if (await setAutoTick(data.uid, circleId, on)) change((now) => ({ ...now, on }))
    else setFailed(true)
  }
  return (
    <>
      <SwitchRow
        title={`Tick it for me when I log ${SOURCE_WORDS[source]}, with Undo.`}
        value={data.on === true}
        onChange={turn}
        style={styles.row}
      />
      <ErrorLine text={failed ? "That didn't save on this phone. Try again." : null} />
    </>
  )
}

const styles = StyleSheet.create({ row: { marginTop: 8 } })
