import { StyleSheet, View } from 'react-native'
import { useFirstWait } from '@/core/data/use-first-wait'
import { useLoad } from '@/core/data/use-load'
import { useToday } from '@/core/day/use-today'
import { face, kicker, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { useUserId } from '@/core/session/session'
import { useFontScale } from '@/platform/text-size'
import { CountUp } from '@/ui/motion-kit'
import { Card, CardHead, Chip, PrintedButton } from '@/ui/notebook-kit'
import { ChipRow, ErrorLine, LinkText, RowError, useAction } from '@/ui/screen-kit'
import { LoadError } from '@/ui/states'
import { StillRows } from '@/ui/still-rows'
import type { BodyProfile } from '../body-store'
import { HealthScreen, NotReady } from '../frame/health-screen'
import { Strip } from '../frame/strip'
import { together } from '../frame/together'
import { clamp01, clock, lastDates, oneDecimal } from '../health-rules'
import { formatLitres, waterLine } from '../tool-rules'
import { loadWaterDays, type WaterLog } from '../water-store'
import { useBodyProfile } from './use-tools'
import { useWater } from './use-water'
import { WaterGlass } from './water-glass'
import { WaterSettings } from './water-settings'

const AMOUNTS = [100, 330, 500]

type Water = ReturnType<typeof useWater>

const sum = (logs: WaterLog[]) => logs.reduce((total, { ml }) => total + ml, 0)

/** Today's water in glasses, and what was drunk on the days before. */
export default function WaterScreen() {
  const uid = useUserId()
  const look = useNotebook()
  const water = useWater(uid)
  const week = useWeek(uid)
  const profile = useBodyProfile(uid)
  const load = together({ water: water.load, profile })
  const waits = useFirstWait(week.load.loading)
  return (
    <HealthScreen title="Water" load={{ ...load, data: waits ? null : load.data }} failed="Couldn't load your water">
      {({ water: { logs, available }, profile: { profile: body } }) =>
        available ? (
          <>
            <TodayCard water={water} logs={logs} body={body} />
            <WeekCard week={week} total={sum(logs)} />
            <StillRows>{logs.length > 0 && <GlassesCard key="glasses" water={water} logs={logs} />}</StillRows>
            <WaterSettings uid={uid} glassMl={body.glassMl} goalMl={body.waterGoalMl} />
            <Text style={face(look, 'regular', 12.5, { ...styles.closing, color: look.inkSoft })}>
              Each day starts with an empty glass. Yesterday's water stays on yesterday's page.
            </Text>
          </>
        ) : (
          <NotReady what="Water logging" />
        )
      }
    </HealthScreen>
  )
}

/** The days before today, which no longer change. */
function useWeek(uid: string) {
  const today = useToday()
  const dates = lastDates(7, today)
  const [from = today, yesterday = today] = [dates[0], dates.at(-2)]
  const load = useLoad(
    uid ? `water-week:${uid}:${today}` : null,
    () => loadWaterDays(uid, from, yesterday),
    [],
    `water-week:${today}`,
  )
  return { load, today, days: dates.slice(0, -1).map((date) => ({ date, value: load.data?.byDate.get(date) ?? null })) }
}

function TodayCard({ water, logs, body }: { water: Water; logs: WaterLog[]; body: BodyProfile }) {
  const look = useNotebook()
  const action = useAction()
  const { glassMl, waterGoalMl: goal } = body
  const total = sum(logs)
  const line = face(look, 'regular', 13.5, { color: look.inkSoft, lineHeight: 19 })
  const pour = (ml: number) => void action.run('add', () => water.pour(ml, () => pour(ml)))
  return (
    <Card>
      <View style={styles.row}>
        <WaterGlass fill={clamp01(total / goal)} label={`${formatLitres(total)} of ${formatLitres(goal)}`} />
        <View style={styles.words}>
          <Text role="heading" aria-level={2} style={kicker(look)}>
            Today
          </Text>
          <CountUp
            value={Math.round(total / Math.max(1, glassMl))}
            style={face(look, 'heavy', 44, { lineHeight: 54, letterSpacing: -1 })}
          />
          <Text style={line}>{waterLine(total, glassMl)}</Text>
          <Text style={line}>Your goal: {formatLitres(goal)}</Text>
        </View>
      </View>
      <View style={styles.buttons}>
        <PrintedButton
          icon="water-outline"
          label={`A glass, ${glassMl} ml`}
          loading={action.busy === 'add'}
          disabled={action.busy !== null}
          onPress={() => pour(glassMl)}
        />
        {water.lastId && (
          <LinkText
            label="Undo"
            disabled={action.busy !== null}
            onPress={() => void action.run('undo', () => water.remove(water.lastId ?? ''))}
            style={styles.middle}
          />
        )}
      </View>
      <ChipRow style={styles.chips}>
        {AMOUNTS.map((ml) => (
          <Chip key={ml} label={`${ml} ml`} disabled={action.busy !== null} onPress={() => pour(ml)} />
        ))}
      </ChipRow>
      <ErrorLine text={action.error} />
      <Text style={face(look, 'regular', 12.5, { color: look.inkSoft, lineHeight: 17 })}>
        Tea, coffee and milk count too. Six to eight glasses is a guide, not a target.
      </Text>
    </Card>
  )
}

function WeekCard({ week, total }: { week: ReturnType<typeof useWeek>; total: number }) {
  const look = useNotebook()
  const days = [...week.days, { date: week.today, value: total || null }]
  if (!week.load.data) {
    return (
      <Card>
        <LoadError compact title="Couldn't load the last 7 days" onRetry={week.load.reload} />
      </Card>
    )
  }
  if (days.every(({ value }) => value === null)) return null
  return (
    <Card>
      <CardHead title="Last 7 days" />
      <View style={styles.bars}>
        <Strip series={days} today={week.today} format={formatLitres} short={(ml) => oneDecimal(ml / 1000)} />
      </View>
      <Text style={face(look, 'regular', 12.5, { color: look.inkSoft, lineHeight: 17 })}>Litres a day.</Text>
    </Card>
  )
}

function GlassesCard({ water, logs }: { water: Water; logs: WaterLog[] }) {
  const look = useNotebook()
  const time = { minWidth: 44 * useFontScale(), color: look.inkSoft }
  const action = useAction({ perKey: true })
  return (
    <Card>
      <CardHead title="Today's glasses" />
      <StillRows ruled>
        {logs.toReversed().map(({ id, ml, created_at }) => (
          <View key={id}>
            <View style={styles.glass}>
              <Text style={face(look, 'regular', 14, time)}>{clock(created_at)}</Text>
              <Text style={face(look, 'semibold', 14.5, styles.amount)}>{formatLitres(ml)}</Text>
              <LinkText
                tone="quiet"
                label="Remove"
                spoken={`Remove ${formatLitres(ml)} of ${clock(created_at)}`}
                disabled={action.isBusy(id)}
                onPress={() => void action.run(id, () => water.remove(id))}
                style={styles.middle}
              />
            </View>
            <RowError text={action.errorOf(id)} />
          </View>
        ))}
      </StillRows>
    </Card>
  )
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: 20 },
  words: { flex: 1 },
  buttons: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: 16, marginTop: 18 },
  middle: { alignSelf: 'center' },
  chips: { marginTop: 14, marginBottom: 12 },
  // The strip brings room of its own above its numbers.
  bars: { marginTop: -17, marginBottom: 8 },
  glass: { flexDirection: 'row', alignItems: 'center', gap: 14, minHeight: 24 },
  amount: { flex: 1 },
  closing: { lineHeight: 17 },
})
