import { useEffect, useEffectEvent, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { useLoad } from '@/core/data/use-load'
import { onTickUndone, tellMeasured } from '@/core/day/measured'
import { face, kicker, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { hasPath } from '@/core/paths'
import type { TodayFacts } from '@/core/places'
import { useFontScale } from '@/platform/text-size'
import { tap } from '@/ui/haptics'
import { Icon } from '@/ui/icon'
import { CountUp } from '@/ui/motion-kit'
import { Card, ProgressBar, QuietButton } from '@/ui/notebook-kit'
import { Pressable } from '@/ui/pressable'
import { go } from '@/ui/screen-kit'
import { LoadError } from '@/ui/states'
import { askToShare } from '../connect'
import { clamp01, grouped } from '../health-rules'
import { keepCopies } from '../series/copies'
import { loadStepsToday, type StepsToday as Steps } from './load-today'
import { resolveDisplayTotal, type StepsTotal, weekDots, weekLine } from './steps-rules'
import { StepsSheet } from './steps-sheet'
import { useLiveSteps } from './use-live-steps'

const FOLLOWS = ['health_metrics', 'health_goals', 'activity_sessions'] as const

/** How far somebody has walked today. Each day begins anew. */
export const StepsToday = (facts: TodayFacts) => <Day key={`${facts.uid} ${facts.date}`} {...facts} />

function Day({ uid, date: today, joinedOn, height }: TodayFacts) {
  const look = useNotebook()
  const load = useLoad(`steps-today:${uid}:${today}`, () => loadStepsToday(uid, today), FOLLOWS, {
    name: `steps-today:${today}`,
    keeps: ({ partial }) => !partial || 'earlier',
  })
  const { fresh, reload, change } = load
  const data = useWhole(load.data)
  const [copyFailed, setCopyFailed] = useState(false)
  const [ticked, setTicked] = useState(false)
  const [connecting, setConnecting] = useState(false)
  const [sheet, setSheet] = useState({ open: false, opening: 0 })

  const tell = async (steps: number) => {
    if ((await tellMeasured(uid, { [today]: { steps } })) > 0) setTicked(true)
  }
  useEffect(() => onTickUndone(() => setTicked(false)), [])
  const follow = useEffectEvent(async ({ measured, copies }: Steps) => {
    if (measured === null) return
    void tell(measured)
    setCopyFailed(!(await keepCopies(uid, copies)))
  })
  const { data: loaded } = load
  useEffect(() => {
    if (loaded && fresh) void follow(loaded)
  }, [loaded, fresh])

  // Nobody is asked for anything on their first day.
  const mayAsk = joinedOn !== null && joinedOn < today
  const liveSinceStart = useLiveSteps(today, { on: data ? data.healthConnect === null : load.failed, mayAsk })
  const shown = resolveDisplayTotal({
    healthConnect: data?.healthConnect ?? null,
    manual: data?.typed ?? data?.walked ?? null,
    liveSinceStart,
  })

  async function connect() {
    if (connecting) return
    setConnecting(true)
    await askToShare(['Steps'], false)
    await reload()
    setConnecting(false)
  }

  // Until it is known whether there is a number, and a line below it, the card is as high as on the last visit.
  const isBlank = load.loading && !data
  const [isThere, setThere] = useState(height > 0)
  if (!isBlank && !isThere) setThere(true)
  if (isBlank && !isThere) return null
  return (
    <Card style={isBlank && { minHeight: height }}>
      <Numbers
        data={data}
        shown={shown}
        today={today}
        source={copyFailed ? 'counting, but not saved yet' : sourceOf(shown, data)}
        failed={(load.failed && !load.savedAt) || data?.partial === true}
        onRetry={reload}
        onEdit={() => setSheet({ open: true, opening: sheet.opening + 1 })}
      />
      {ticked && (
        <Text style={face(look, 'regular', 13, { ...styles.note, color: look.green })}>
          Your rule ticked a habit for today. Undo it on the habit if that is wrong.
        </Text>
      )}
      {data?.canConnect && (
        <QuietButton
          label="Count my whole day automatically"
          loading={connecting}
          onPress={connect}
          style={styles.connect}
        />
      )}
      <StepsSheet
        key={sheet.opening}
        visible={sheet.open}
        uid={uid}
        today={today}
        typed={data?.typed ?? null}
        counted={typeof data?.healthConnect === 'number'}
        onClose={() => setSheet(({ opening }) => ({ open: false, opening }))}
        onSaved={(typed) => {
          change((steps) => ({ ...steps, typed }))
          void tell(typed)
        }}
      />
    </Card>
  )
}

/** With what is known of the week from before, where only today's steps could be read. */
function useWhole(loaded: Steps | null): Steps | null {
  const [whole, setWhole] = useState<Steps | null>(null)
  if (loaded && !loaded.partial && loaded !== whole) setWhole(loaded)
  if (!loaded?.partial || !whole) return loaded
  const { healthConnect, canConnect } = loaded
  return { ...whole, healthConnect, canConnect, typed: loaded.typed ?? whole.typed }
}

function sourceOf({ source }: StepsTotal, data: Steps | null): string | null {
  if (source === 'health_connect') return 'Health Connect'
  if (source === 'live') return 'counting live'
  if (source === null) return null
  return data?.typed === null ? 'from your walks' : 'entered by you'
}

type NumbersProps = {
  data: Steps | null
  shown: StepsTotal
  today: string
  source: string | null
  failed: boolean
  onRetry: () => unknown
  onEdit: () => void
}

function Numbers({ data, shown: { total, source: kind }, today, source, failed, onRetry, onEdit }: NumbersProps) {
  const look = useNotebook()
  const fontScale = useFontScale()
  const small = face(look, 'regular', 12.5, { color: look.inkSoft, lineHeight: 17 })
  const goal = data?.goal ?? 0
  const days = [...(data?.week ?? []).filter(({ date }) => date !== today), { date: today, value: total }]
  const week = data && !data.partial ? weekLine(weekDots(days, goal, [], today)) : null
  const hasBar = total !== null && goal > 0
  const said = total === null ? [data && !failed && 'Not counting yet'] : [grouped(total), source]
  const open = () => {
    tap()
    if (hasPath('/health')) go('/health')
  }
  return (
    <View style={(hasBar || week) && { minHeight: 49 * fontScale }}>
      <View style={styles.row}>
        <Icon name="walk-outline" size={20} color={look.inkSoft} />
        <Pressable
          role="button"
          aria-label={['Open Health', 'Steps today', ...said].filter(Boolean).join(', ')}
          hitSlop={8}
          onPress={open}
          style={styles.number}
        >
          <Text style={kicker(look)}>Steps today</Text>
          {total !== null && (
            <>
              <CountUp value={total} format={grouped} style={face(look, 'heavy', 21, styles.total)} />
              {kind === 'live' && <View style={[styles.dot, { backgroundColor: look.green }]} />}
              <Text numberOfLines={1} style={[small, styles.source]}>
                {source}
              </Text>
            </>
          )}
          {total === null && data && !failed && (
            <Text style={face(look, 'medium', 14, { lineHeight: 20, color: look.inkSoft })}>Not counting yet</Text>
          )}
        </Pressable>
        <Pressable
          role="button"
          aria-label="Edit steps"
          hitSlop={10}
          onPress={() => {
            tap()
            onEdit()
          }}
          style={({ pressed }) => [styles.edit, pressed && styles.pressed]}
        >
          <Icon name="pencil-outline" size={17} color={look.inkSoft} />
        </Pressable>
      </View>
      {total === null && failed && <LoadError compact title="Couldn't load your typed steps" onRetry={onRetry} />}
      {(hasBar || week) && (
        <View style={styles.week}>
          {hasBar && <ProgressBar pct={Math.round(100 * clamp01(total / goal))} style={styles.bar} />}
          {week && <Text style={small}>{week}</Text>}
        </View>
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: 10 },
  number: { flex: 1, flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', columnGap: 8 },
  total: { flexShrink: 0, lineHeight: 26, letterSpacing: -0.5 },
  source: { flexShrink: 1 },
  dot: { width: 7, height: 7, borderRadius: 4 },
  edit: { marginRight: -4, width: 26, height: 26, alignItems: 'center', justifyContent: 'center' },
  pressed: { opacity: 0.6 },
  week: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', columnGap: 12, rowGap: 4, marginTop: 6 },
  bar: { flexGrow: 1, flexBasis: 100 },
  note: { lineHeight: 18, marginTop: 8 },
  connect: { alignSelf: 'flex-start', marginTop: 8 },
})
