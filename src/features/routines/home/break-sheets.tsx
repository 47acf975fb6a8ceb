import { useEffect, useEffectEvent, useState } from 'react'
import { StyleSheet } from 'react-native'
import { shiftDay } from '@/core/days'
import { uuidv4 } from '@/core/ids'
import { FAITH_ENABLED } from '@/core/switches'
import { Sheet } from '@/ui/motion-kit'
import { PrintedButton } from '@/ui/notebook-kit'
import { Chip, ChipRow, SheetTitle, Soft, useAction } from '@/ui/screen-kit'
import { type AwayReason, awayReasons, type RoutineAway } from '../away-rules'
import { Part } from '../editor/part'
import type { Routine } from '../routine-rules'
import { startAway } from '../routines-store'
import { routineChip } from './routine-chip'

/** A label, and how many days follow today. */
type Length = [label: string, days: number | null]

const BREAKS: Length[] = [
  ['No end date', null],
  ['3 days', 2],
  ['A week', 6],
  ['2 weeks', 13],
]
const RAMADANS: Length[] = [
  ['Until I end it', null],
  ['29 days', 28],
  ['30 days', 29],
]

type Props = {
  uid: string
  today: string
  /** What is stored already: a choice that arrived without an answer isn't offered again. */
  aways: readonly RoutineAway[]
  visible: boolean
  onClose: () => void
}

type Choice = { id: string; routineId: string | null; reason: AwayReason | null; days: number | null }

const unchosen = (): Choice => ({ id: uuidv4(), routineId: null, reason: null, days: null })

/** What is chosen in a sheet stays until it has been stored, with the id that it will be stored under. */
function useStretch(
  { uid, today, aways, routines, visible, onClose }: Props & { routines: readonly Routine[] },
  kind: RoutineAway['kind'],
) {
  const [chosen, setChoice] = useState(unchosen)
  // Left while it is saved, it is found again at work: pressed anew it would be a second break.
  const action = useAction({ form: `routine ${kind} ${uid}`, shown: visible, close: onClose })
  // It may have been put away since it was chosen. While the sheet saves, it isn't offered because it rests already.
  const isThere = action.busy !== null || routines.some(({ id }) => id === chosen.routineId)
  const choice = isThere ? chosen : { ...chosen, routineId: null }
  const isStored = action.busy === null && aways.some(({ id }) => id === choice.id)
  const goOn = useEffectEvent(() => {
    setChoice(unchosen())
    if (!visible) return
    // Only its answer got lost.
    action.say(null)
    onClose()
  })
  useEffect(() => {
    if (isStored) goOn()
  }, [isStored])
  const { id, routineId, reason, days } = choice
  const stretch: RoutineAway = {
    id,
    kind,
    routineId,
    reason: kind === 'away' ? (reason ?? 'other') : null,
    startsOn: today,
    endsOn: days === null ? null : shiftDay(today, days),
  }
  return {
    choice,
    choose: (part: Partial<Choice>) => setChoice({ ...choice, ...part }),
    busy: action.busy !== null,
    error: action.error,
    save: () =>
      action.run('start', () => startAway(uid, stretch), {
        failed: "That didn't save. Try again.",
        close: onClose,
      }),
  }
}

type LengthProps = { lengths: Length[]; chosen: number | null; onChoose: (days: number | null) => void }

const Until = ({ lengths, chosen, onChoose }: LengthProps) => (
  <Part label="Until">
    <ChipRow>
      {lengths.map(([label, days]) => (
        <Chip key={label} label={label} selected={days === chosen} onPress={() => onChoose(days)} />
      ))}
    </ChipRow>
  </Part>
)

/** Lets one routine rest, or all of them. */
export function BreakSheet({ routines, ...props }: Props & { routines: readonly Routine[] }) {
  const { choice, choose, busy, error, save } = useStretch({ ...props, routines }, 'away')
  return (
    <Sheet
      visible={props.visible}
      onClose={props.onClose}
      style={styles.sheet}
      error={error}
      foot={<PrintedButton label="Start the break" loading={busy} onPress={save} />}
    >
      <SheetTitle text="Take a break" />
      <Part label="Which">
        <ChipRow>
          <Chip label="All routines" selected={choice.routineId === null} onPress={() => choose({ routineId: null })} />
          {routines.map((routine) => (
            <Chip
              key={routine.id}
              {...routineChip(routine)}
              selected={choice.routineId === routine.id}
              onPress={() => choose({ routineId: routine.id })}
            />
          ))}
        </ChipRow>
      </Part>
      <Part label="Why">
        <ChipRow>
          {awayReasons(FAITH_ENABLED).map(({ key, label }) => (
            <Chip
              key={key}
              label={label}
              selected={choice.reason === key}
              onPress={() => choose({ reason: choice.reason === key ? null : key })}
            />
          ))}
        </ChipRow>
      </Part>
      <Until lengths={BREAKS} chosen={choice.days} onChoose={(days) => choose({ days })} />
      <Soft text="Those days stay neutral and their reminders stop. Nothing is reset." />
    </Sheet>
  )
}

/** Lets routines follow their times for Ramadan. */
export function RamadanSheet(props: Props) {
  const { choice, choose, busy, error, save } = useStretch({ ...props, routines: [] }, 'ramadan')
  return (
    <Sheet
      visible={props.visible}
      onClose={props.onClose}
      style={styles.sheet}
      error={error}
      foot={<PrintedButton label="Turn on" loading={busy} onPress={save} />}
    >
      <SheetTitle text="Ramadan times" />
      <Soft text="Each routine reminds you at its Ramadan time instead of its usual one, then goes back on its own. Set a Ramadan time on a routine's page." />
      <Until lengths={RAMADANS} chosen={choice.days} onChoose={(days) => choose({ days })} />
    </Sheet>
  )
}

const styles = StyleSheet.create({ sheet: { gap: 18 } })
