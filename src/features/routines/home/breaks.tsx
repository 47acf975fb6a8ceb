import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import Animated from 'react-native-reanimated'
import { loadAllInView } from '@/core/data/pages'
import { shortDay } from '@/core/days'
import { FAITH_ENABLED } from '@/core/switches'
import { rise } from '@/ui/motion-kit'
import { Card, Rule } from '@/ui/notebook-kit'
import { type Action, ErrorLine, LinkText, SectionLabel, Soft } from '@/ui/screen-kit'
import { awayLine, awayOn, covers, type RoutineAway, ramadanOn } from '../away-rules'
import type { Routine } from '../routine-rules'
import { endAway } from '../routines-store'
import { BreakSheet, RamadanSheet } from './break-sheets'
import { RoutineRows } from './routine-rows'

type EndProps = { away: RoutineAway; today: string; action: Action; place: string; label: string; spoken?: string }

const EndLink = ({ away, today, action, place, label, spoken }: EndProps) => (
  <LinkText
    label={label}
    spoken={spoken}
    disabled={action.busy !== null}
    onPress={() =>
      void action.run(place, () => endAway(away, today), {
        failed: "That didn't save. Try again.",
        after: loadAllInView,
      })
    }
  />
)

type Props = { routines: readonly Routine[]; aways: readonly RoutineAway[]; today: string; action: Action }

/** The routines that are on a break today. */
export function Resting({ routines, aways, today, action, enters }: Props & { enters: number }) {
  const everything = aways.find((away) => away.kind === 'away' && away.routineId === null && covers(away, today))
  const breakOf = ({ id }: Routine) => awayOn(aways, id, today)
  const end = { today, action, place: 'resting', label: "I'm back" }
  return (
    <>
      <SectionLabel text="Resting" />
      <Animated.View entering={rise(enters)}>
        <Card>
          {everything ? (
            <>
              <Soft text={`All routines are resting. ${awayLine(everything)}`} style={styles.all} />
              <EndLink away={everything} {...end} />
              <Rule />
              <RoutineRows routines={routines} />
            </>
          ) : (
            <RoutineRows
              routines={routines}
              below={(routine) => {
                const away = breakOf(routine)
                return away ? awayLine(away) : ''
              }}
              action={(routine) => {
                const away = breakOf(routine)
                return away && <EndLink away={away} {...end} spoken={`I'm back to ${routine.name}`} />
              }}
            />
          )}
          <ErrorLine text={action.errorAt === 'resting' ? action.error : null} />
        </Card>
      </Animated.View>
    </>
  )
}

type LinksProps = Props & {
  uid: string
  /** The server knows of times for Ramadan. */
  ramadan: boolean
}

/** Ways into a break and into Ramadan times. The routines are those that don't rest. */
export function BreakLinks({ uid, routines, aways, today, ramadan, action }: LinksProps) {
  const [open, setOpen] = useState<'break' | 'ramadan' | null>(null)
  const stretch = ramadanOn(aways, today)
  const canRest = routines.length > 0
  const canFast = ramadan && (FAITH_ENABLED || stretch !== null)
  const sheet = (which: typeof open) => ({
    uid,
    today,
    aways,
    visible: open === which,
    onClose: () => setOpen((now) => (now === which ? null : now)),
  })
  return (
    <>
      {(canRest || canFast) && (
        <View style={styles.links}>
          {canRest && <LinkText label="I'm away" onPress={() => setOpen('break')} />}
          {canFast && stretch && (
            <View style={styles.ramadan}>
              <Soft text={`Ramadan times on${stretch.endsOn ? `, until ${shortDay(stretch.endsOn)}` : ''}`} />
              <EndLink away={stretch} today={today} action={action} place="ramadan" label="Turn off" />
            </View>
          )}
          {canFast && !stretch && <LinkText label="Ramadan times" onPress={() => setOpen('ramadan')} />}
        </View>
      )}
      <ErrorLine text={action.errorAt === 'ramadan' ? action.error : null} />
      <BreakSheet {...sheet('break')} routines={routines} />
      <RamadanSheet {...sheet('ramadan')} />
    </>
  )
}

const styles = StyleSheet.create({
  all: { marginBottom: 8 },
  links: { flexDirection: 'row', flexWrap: 'wrap', columnGap: 22, rowGap: 12, marginBottom: 18 },
  ramadan: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: 10 },
})
