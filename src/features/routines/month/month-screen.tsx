import { useState } from 'react'
import { View } from 'react-native'
import Animated from 'react-native-reanimated'
import { useLoad } from '@/core/data/use-load'
import { useToday } from '@/core/day/use-today'
import { isMonth, monthOf } from '@/core/days'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { useUserId } from '@/core/session/session'
import { useParams } from '@/core/use-params'
import { shareText } from '@/platform/share'
import { SkeletonFeed } from '@/ui/motion/press'
import { rise } from '@/ui/motion-kit'
import { Card, HeaderAction, PageHeader } from '@/ui/notebook-kit'
import { Page } from '@/ui/page'
import { ErrorLine, go, goBack, MonthMover, Soft } from '@/ui/screen-kit'
import { MonthCalendar } from './month-calendar'
import { monthText } from './month-rules'
import { loadMonth } from './month-store'
import { SideBySide } from './side-by-side'

const FOLLOWS = [
  'routines',
  'routine_runs',
  'routine_run_steps',
  'skin_checkins',
  'skin_photos',
  'sleep_logs',
  'health_metrics',
  'journal_entries',
] as const

/** A month of routines, as it was written down. */
export default function RoutineMonth() {
  const { month } = useParams<{ month?: string }>()
  const uid = useUserId()
  const today = useToday()
  const current = monthOf(today)
  const start = isMonth(month) && month <= current ? month : current
  return <Month key={`${uid} ${start}`} uid={uid} start={start} today={today} />
}

function Month({ uid, start, today }: { uid: string; start: string; today: string }) {
  const look = useNotebook()
  const [month, setMonth] = useState(start)
  const [error, setError] = useState<string | null>(null)
  const load = useLoad(
    uid && `routine-month:${uid}:${month}`,
    () => loadMonth(uid, month),
    FOLLOWS,
    `routine-month:${month}`,
  )
  const shown = load.data?.state === 'ready' ? load.data.value : null
  const openDay = (day: string) => go(`/day?date=${day}`)

  async function share() {
    if (!shown) return
    setError(null)
    await shareText(monthText(month, shown.days, shown.notLoaded)).catch(() =>
      setError("Couldn't open sharing. Try again."),
    )
  }

  return (
    <Page
      header={
        <PageHeader
          title="Look back"
          onBack={() => goBack()}
          right={shown && <HeaderAction showLabel icon="share-outline" label="Share" onPress={() => void share()} />}
        />
      }
      lead={
        load.data?.state !== 'missing' && (
          <View style={{ marginBottom: 14 }}>
            <MonthMover
              value={month}
              max={monthOf(today)}
              onChange={(next) => {
                setMonth(next)
                setError(null)
              }}
            />
            <ErrorLine text={error} />
          </View>
        )
      }
      load={load}
      failed="Couldn't load this month"
      waiting={<SkeletonFeed count={2} />}
    >
      {(found) =>
        found.state === 'missing' ? (
          <Card>
            <Soft text="Routines aren't ready on your account yet. They'll appear here soon." />
          </Card>
        ) : (
          <>
            <Animated.View entering={rise()}>
              <MonthCalendar month={month} today={today} days={found.value.days} onOpen={openDay} />
            </Animated.View>
            <Animated.View entering={rise(1)}>
              <SideBySide {...found.value} onOpen={openDay} />
            </Animated.View>
            <Text style={face(look, 'regular', 12.5, { color: look.inkSoft, lineHeight: 17, textAlign: 'center' })}>
              Private to you. Only you can see this.
            </Text>
          </>
        )
      }
    </Page>
  )
}
