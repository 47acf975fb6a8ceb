import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { useFirstWait } from '@/core/data/use-first-wait'
import { useLoad } from '@/core/data/use-load'
import { dateWords } from '@/core/date-words'
import { useToday } from '@/core/day/use-today'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { useUserId } from '@/core/session/session'
import { HelpSheet } from '@/features/moods/support/help-sheet'
import { Card, CardHead, QuietButton } from '@/ui/notebook-kit'
import { ErrorLine, go, LinkText, Soft, useAction } from '@/ui/screen-kit'
import { LoadError } from '@/ui/states'
import { saveProfile } from '../body-store'
import { Bars } from '../frame/bars'
import { HealthScreen, NotReady } from '../frame/health-screen'
import { together } from '../frame/together'
import { formatKg } from '../health-rules'
import { loadSeries } from '../series/load-series'
import type { SeriesPoint } from '../series/types'
import { bmi } from '../tool-rules'
import { useBodyProfile, useHeavyNow } from '../tools/use-tools'
import { weeklyWeightLine } from '../week-rules'
import { HeightCard } from './height-card'
import { OffCard } from './off-card'

const FOLLOWS = ['health_metrics', 'journal_entries'] as const

const LIMITS = [
  'It cannot tell muscle from fat, so strong, active bodies often read high.',
  'It does not see where weight sits, which matters more for health.',
  'The usual ranges came mostly from studies of white Europeans and fit many other backgrounds less well.',
  'A doctor looks at much more than this before saying anything about your health.',
]

/** The body mass index for those who want to see it: a number without a verdict. */
export default function BmiScreen() {
  const uid = useUserId()
  const today = useToday()
  const [profile, heavy] = [useBodyProfile(uid), useHeavyNow(uid)]
  const key = uid ? `trend:${uid}:weight:${today}` : null
  const weight = useLoad(key, () => loadSeries(uid, 'weight'), FOLLOWS, {
    name: 'trend:weight',
    keeps: ({ partial }) => !partial || 'earlier',
  })
  const load = together({ profile, heavy })
  const waits = useFirstWait(weight.loading)
  if (load.failed && !load.data) {
    return (
      <HealthScreen title="BMI">
        <LoadError onRetry={load.reload} />
        <Support />
      </HealthScreen>
    )
  }
  return (
    <HealthScreen title="BMI" load={{ ...load, data: waits ? null : load.data }}>
      {({ profile: { profile: body, available }, heavy: day }) => {
        if (!available) return <NotReady />
        const days = weight.data?.days ?? []
        return (
          <>
            {!body.showBmi && <OffCard uid={uid} reload={profile.reload} />}
            {body.showBmi && day.heavy === true && <HeavyCard uid={uid} reload={profile.reload} />}
            {body.showBmi && day.heavy === null && (
              <Card>
                <LoadError compact title="Couldn't check how today is going" onRetry={heavy.reload} />
              </Card>
            )}
            {body.showBmi && day.heavy === false && (
              <>
                <NumberCard
                  days={days}
                  cm={body.heightCm}
                  failed={!weight.data || weight.data.partial}
                  onRetry={weight.reload}
                />
                <WeightCard days={days} />
                <HeightCard uid={uid} cm={body.heightCm} reload={profile.reload} />
              </>
            )}
            <Support />
          </>
        )
      }}
    </HealthScreen>
  )
}

function HeavyCard({ uid, reload }: { uid: string; reload: () => Promise<void> }) {
  const action = useAction()
  return (
    <Card>
      <Soft
        size={14.5}
        text="Today feels heavy, so your BMI and weight stay out of the way. They are here another day."
      />
      <QuietButton
        label="Hide BMI"
        loading={action.busy !== null}
        onPress={() => void action.run('hide', () => saveProfile(uid, { show_bmi: false }), { after: reload })}
        style={styles.button}
      />
      <ErrorLine text={action.error} />
    </Card>
  )
}

type NumberProps = { days: SeriesPoint[]; cm: number | null; failed: boolean; onRetry: () => unknown }

function NumberCard({ days, cm, failed, onRetry }: NumberProps) {
  const look = useNotebook()
  const [open, setOpen] = useState(false)
  const latest = days.findLast(({ value }) => value !== null)
  const value = bmi(latest?.value ?? null, cm)
  const line = face(look, 'regular', 14, { color: look.inkSoft, lineHeight: 20, marginTop: 8 })
  if (!latest || value === null) {
    const missing = cm === null ? 'Add your height below.' : 'Add a weight on the Health page and it shows here.'
    return (
      <Card>
        <CardHead title="Your BMI" />
        {cm !== null && !latest && failed ? (
          <LoadError compact title="Couldn't load your weight" onRetry={onRetry} />
        ) : (
          <Text style={[line, styles.first]}>{missing}</Text>
        )}
      </Card>
    )
  }
  return (
    <Card>
      <CardHead title="Your BMI" />
      <Text style={face(look, 'heavy', 44, { lineHeight: 54, letterSpacing: -1 })}>{value.toFixed(1)}</Text>
      <Text style={[line, styles.from]}>
        From {formatKg(latest.value)} on {dateWords(latest.date, 'date')} and {cm} cm.
      </Text>
      <LinkText label="What this number cannot tell you" onPress={() => setOpen(!open)} />
      {open &&
        LIMITS.map((limit) => (
          <Text key={limit} style={line}>
            {limit}
          </Text>
        ))}
    </Card>
  )
}

function WeightCard({ days }: { days: SeriesPoint[] }) {
  const look = useNotebook()
  if (days.every(({ value }) => value === null)) return null
  return (
    <Card>
      <CardHead title="Your weight, last 30 days" />
      <View style={styles.bars}>
        <Bars name="Your weight in the last 30 days as bars" values={days.map(({ value }) => value)} />
      </View>
      <Text style={face(look, 'medium', 14, { lineHeight: 20 })}>{weeklyWeightLine(days)}</Text>
      <Text style={face(look, 'regular', 12.5, { ...styles.note, color: look.inkSoft })}>
        Weight moves day to day with water and food, so this uses weekly averages.
      </Text>
      <LinkText label="Every day of it" onPress={() => go('/health/weight')} />
    </Card>
  )
}

/** On every day, whatever the rest of the page shows. */
function Support() {
  const [open, setOpen] = useState(false)
  return (
    <View style={styles.support}>
      <Soft size={13} text="If food or weight is weighing on you, you can talk to someone." />
      <LinkText label="Find support" onPress={() => setOpen(true)} />
      <HelpSheet visible={open} onClose={() => setOpen(false)} />
    </View>
  )
}

const styles = StyleSheet.create({
  button: { alignSelf: 'flex-start', marginTop: 12 },
  first: { marginTop: 0 },
  from: { marginTop: 0, marginBottom: 12 },
  bars: { marginBottom: 12 },
  note: { lineHeight: 17, marginTop: 4, marginBottom: 12 },
  support: { gap: 8 },
})
