import { Fragment, type ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { useLoad } from '@/core/data/use-load'
import { useToday } from '@/core/day/use-today'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { tap } from '@/ui/haptics'
import { Icon } from '@/ui/icon'
import { Card, CardHead, Rule } from '@/ui/notebook-kit'
import { Pressable } from '@/ui/pressable'
import { go, Soft } from '@/ui/screen-kit'
import { LoadError } from '@/ui/states'
import { RoutineMark } from '../marks'
import { progress, type Routine, type RoutineRunRecord } from '../routine-rules'
import { askedSteps } from './card-rules'
import { loadTodayRoutines, todayRoutinesKey } from './today-store'

const STARTS = [
  { part: 'morning', label: 'Add a morning skincare routine', template: 'skin-am' },
  { part: 'evening', label: 'Add an evening skincare routine', template: 'skin-pm' },
] as const

/** How far today's run is; empty before its first step. */
function runWords(routine: Routine, run: RoutineRunRecord | null, day: string): string {
  if (!run) return ''
  const { done, total, complete } = progress(run, askedSteps(routine, run, day))
  if (complete || run.finishedAt) return 'Done'
  return done > 0 ? `${done} of ${total} done` : ''
}

/** Skincare routines on skincare's own page, with what is missing for a morning or an evening. */
export function SkincareRoutines({ uid, date }: { uid: string; date: string }) {
  const today = useToday()
  const { data, savedAt, reload, ...load } = useLoad(
    uid && todayRoutinesKey(uid, date),
    () => loadTodayRoutines(uid, date),
    ['routines', 'routine_steps', 'routine_runs', 'routine_run_steps', 'routine_away'],
    'skincare-routines',
  )
  // Without a network the page says once that all on it is what the phone kept.
  const failed = load.failed && !savedAt
  if (data?.state === 'missing' || (!data && !failed)) return null
  const known = data?.state === 'ready' ? data.value : null
  const routines = known?.routines ?? []
  // What the phone has kept may tell of another day.
  const runs = known?.day === date ? known.runs : []
  // The page holds its day past midnight. What was begun on it goes on there, and not from its first step.
  const onItsDay = date < today ? `&date=${date}` : ''
  const own = routines.filter(({ kind }) => kind === 'skincare')
  const missing = data ? STARTS.filter(({ part }) => !own.some((routine) => routine.part === part)) : []
  const rows = [
    ...own.map((routine) => ({
      key: routine.id,
      mark: <RoutineMark emoji={routine.emoji || '🧴'} size={18} />,
      label: routine.name,
      spoken: `Open ${routine.name}`,
      words: failed ? '' : runWords(routine, runs.find(({ routineId }) => routineId === routine.id) ?? null, date),
      href: `/routine-run?id=${encodeURIComponent(routine.id)}${onItsDay}`,
    })),
    ...missing.map(({ label, template }) => ({
      key: template,
      mark: <AddMark />,
      label,
      spoken: label,
      words: '',
      href: `/routine-edit?template=${template}`,
    })),
  ]
  return (
    <Card>
      <CardHead title="Skincare routines" />
      {failed && <LoadError compact title="Couldn't load today's progress" onRetry={reload} />}
      <View style={styles.rows}>
        {rows.map(({ key, ...row }, place) => (
          <Fragment key={key}>
            {place > 0 && <Rule />}
            <Row {...row} />
          </Fragment>
        ))}
      </View>
    </Card>
  )
}

const AddMark = () => <Icon name="add" size={18} color={useNotebook().inkSoft} />

type RowProps = { mark: ReactNode; label: string; spoken: string; words: string; href: string }

function Row({ mark, label, spoken, words, href }: RowProps) {
  const look = useNotebook()
  return (
    <Pressable
      role="button"
      aria-label={spoken}
      onPress={() => {
        tap()
        go(href)
      }}
      style={({ pressed }) => [styles.row, pressed && styles.pressed]}
    >
      <View style={[styles.mark, { borderColor: look.line, backgroundColor: look.page }]}>{mark}</View>
      <Text numberOfLines={2} style={face(look, 'semibold', 15, { ...styles.label, lineHeight: 21 })}>
        {label}
      </Text>
      {words !== '' && <Soft size={13} text={words} />}
      <Icon name="chevron-forward" size={15} color={look.inkFaint} />
    </Pressable>
  )
}

const styles = StyleSheet.create({
  rows: { marginTop: -3 },
  row: { flexDirection: 'row', alignItems: 'center', gap: 12, minHeight: 44, borderRadius: 6 },
  pressed: { opacity: 0.7 },
  mark: {
    width: 38,
    height: 38,
    alignItems: 'center',
    justifyContent: 'center',
    borderWidth: 1,
    borderRadius: 12,
  },
  label: { flex: 1 },
})
