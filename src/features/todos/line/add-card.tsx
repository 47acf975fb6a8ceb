import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { shiftDay } from '@/core/days'
import { hasPath } from '@/core/paths'
import { Sheet } from '@/ui/motion-kit'
import { Card, PrintedButton, QuietButton } from '@/ui/notebook-kit'
import { Chip, ChipRow, ErrorLine, Field, go, LinkText, SheetTitle, Soft } from '@/ui/screen-kit'
import { RemindChoice } from '../remind-choice'
import type { RoutineTime } from '../reminder-rules'
import { dayAhead, TITLE_MAX, type Todo } from '../todo-rules'
import { COPY } from '../todo-texts'
import { DayChoice } from './day-choice'
import { TimeChoice } from './time-choice'
import { useAddLine } from './use-add-line'
import { WordChip } from './word-chip'

const MONEY = '/money?add=1'

type Props = {
  uid: string
  /** The whole list, as it is loaded. */
  todos: readonly Todo[]
  routines: readonly RoutineTime[] | null
  onAdded: (todo: Todo) => void
}

/** Adds a to-do from one typed line, and shows what is read from it. */
export function AddCard({ uid, todos, routines, onAdded }: Props) {
  const add = useAddLine(uid, todos, onAdded)
  const { line, reading, change } = add
  const { dueOn, dueTime, remind, dayChip, timeChip, words } = reading
  const timeWord = timeChip && (
    <WordChip
      icon="time-outline"
      label={timeChip.label}
      guess={timeChip.guess}
      onPress={() => add.chooseTime(dueTime)}
      onTakeOff={() => change({ skipTime: true })}
    />
  )
  return (
    <Card>
      <Field
        label={COPY.addLabel}
        placeholder={COPY.addPlaceholder}
        hint={COPY.addHint}
        value={line.title}
        onChangeText={add.type}
        maxLength={TITLE_MAX}
        returnKeyType="done"
        // The keyboard stays for the next one.
        submitBehavior="submit"
        onSubmitEditing={add.add}
      />
      <View style={styles.column}>
        <DayRow add={add}>{dayChip && timeWord}</DayRow>
        {!dayChip && timeWord && <ChipRow>{timeWord}</ChipRow>}
        {dueOn && !timeWord && <TimeChoice value={dueTime} onChange={add.chooseTime} />}
        <RemindChoice
          due={{ dueOn, dueTime, remind }}
          isFull={add.isFull}
          routines={routines}
          onRemind={(on) => change({ remind: on })}
        />
        {words.bill && !line.billKept && hasPath(MONEY) && (
          <View style={styles.bill}>
            <Soft size={13.5} text={COPY.billAsk} />
            <View style={styles.links}>
              <LinkText label={COPY.openMoney} onPress={() => go(MONEY)} />
              <LinkText label={COPY.keepHere} tone="quiet" onPress={() => change({ billKept: true })} />
            </View>
          </View>
        )}
        {add.notice && <Soft size={13} text={add.notice} />}
        <ErrorLine text={add.error} />
        <PrintedButton
          small
          wide
          icon="add"
          label={COPY.add}
          loading={add.adding}
          disabled={!line.title.trim()}
          onPress={add.add}
        />
      </View>
      <Sheet
        visible={add.picksDay}
        onClose={add.dayPicked}
        foot={<QuietButton label={COPY.done} onPress={add.dayPicked} />}
      >
        <SheetTitle text={COPY.whichDay} />
        <View style={styles.days}>
          <DayChoice value={dueOn} today={add.today} onChange={(day) => change({ dueOn: day })} />
        </View>
      </Sheet>
    </Card>
  )
}

/** The day that the words say, beside their time, or days to choose from. */
function DayRow({ add, children }: { add: ReturnType<typeof useAddLine>; children: ReactNode }) {
  const { today, change, pickDay } = add
  const { dueOn, dayChip } = add.reading
  const tomorrow = shiftDay(today, 1)
  if (dayChip) {
    return (
      <ChipRow>
        <WordChip
          icon="calendar-outline"
          label={dayChip.label}
          guess={dayChip.guess}
          onPress={pickDay}
          onTakeOff={() => change({ skipDate: true, skipTime: true })}
        />
        {children}
      </ChipRow>
    )
  }
  const far = dueOn !== null && dueOn !== today && dueOn !== tomorrow
  const near = (label: string, day: string) => (
    <Chip small label={label} selected={dueOn === day} onPress={() => change({ dueOn: dueOn === day ? null : day })} />
  )
  return (
    <ChipRow>
      {near(COPY.today, today)}
      {near(COPY.tomorrow, tomorrow)}
      <Chip
        small
        icon="calendar-outline"
        label={far ? dayAhead(dueOn, today) : COPY.pickDay}
        selected={far}
        onPress={pickDay}
      />
    </ChipRow>
  )
}

const styles = StyleSheet.create({
  column: { gap: 12 },
  bill: { gap: 10 },
  links: { flexDirection: 'row', flexWrap: 'wrap', columnGap: 22, rowGap: 12 },
  days: { marginTop: 16 },
})
