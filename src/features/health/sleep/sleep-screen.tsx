import { View } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { useUserId } from '@/core/session/session'
import { Card, CardHead, SkeletonCard } from '@/ui/notebook-kit'
import { LoadError } from '@/ui/states'
import { Bars } from '../frame/bars'
import { HealthScreen } from '../frame/health-screen'
import { WeekBlocks } from '../frame/week-blocks'
import { formatMinutes } from '../health-rules'
import type { MetricSeries } from '../series/types'
import { bedtimeLine, bedtimeSpread } from '../sleep-rules'
import { NightsCard } from './nights-card'
import { SleepLogCard } from './sleep-log-card'
import { useSleep } from './use-sleep'

/** The sleep log, and the last thirty nights from wherever they are known. */
export default function SleepScreen() {
  const uid = useUserId()
  const { night, series } = useSleep(uid)
  return (
    <HealthScreen
      title="Sleep"
      load={series}
      failed="Couldn't load your nights"
      above={<Log uid={uid} night={night} />}
    >
      {(shown) => <LookBack series={shown} reload={series.reload} />}
    </HealthScreen>
  )
}

function Log({ uid, night }: Pick<ReturnType<typeof useSleep>, 'night'> & { uid: string }) {
  if (night.data?.available === false) return null
  return night.loading ? <SkeletonCard height={134} /> : <SleepLogCard uid={uid} night={night} />
}

function LookBack({ series, reload }: { series: MetricSeries; reload: () => Promise<void> }) {
  const look = useNotebook()
  const { days, today, partial } = series
  const nights = series.nights.filter(({ minutes }) => minutes !== null).reverse()
  const bedtimes = series.nights.slice(-7).flatMap(({ bedtime }) => bedtime ?? [])
  const steady = bedtimeLine(bedtimeSpread(bedtimes), bedtimes.length)
  const line = face(look, 'regular', 14, { color: look.inkSoft, lineHeight: 20, marginTop: 10 })
  return (
    <>
      {partial && (
        <View style={{ marginBottom: 14 }}>
          <LoadError compact onRetry={reload} />
        </View>
      )}
      <Card>
        <CardHead title="Last 30 nights" />
        {nights.length === 0 ? (
          <Text style={[line, { marginTop: 0 }]}>
            No nights yet. Log one above, type a number on the Health page, or connect Health Connect there.
          </Text>
        ) : (
          <View>
            <Bars name="Your last 30 nights as bars" values={days.map(({ value }) => value)} />
            {steady && <Text style={line}>{steady}</Text>}
          </View>
        )}
      </Card>
      {nights.length > 0 && (
        <>
          <WeekBlocks days={days} none="No nights" unit="nights" average={(min) => `${formatMinutes(min)} a night`} />
          <NightsCard nights={nights} today={today} reload={reload} />
        </>
      )}
    </>
  )
}
