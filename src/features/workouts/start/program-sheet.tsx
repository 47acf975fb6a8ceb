import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { Sheet, SheetBody } from '@/ui/motion-kit'
import { Chip, PrintedButton, Rule } from '@/ui/notebook-kit'
import { ChipRow, SheetTitle, Soft } from '@/ui/screen-kit'
import { ExercisePhoto } from '../exercises/exercise-photo'
import { dbFor } from '../exercises/library'
import { MuscleTags } from '../exercises/muscle-tags'
import { useLibrary } from '../exercises/use-library'
import type { Program, ProgramExercise } from '../program-rules'
import { targetLine } from './programs'

type Start = (program: Program, dayIndex: number) => void

type Props = {
  /** Without one the sheet is closed. */
  program: Program | null
  /** The day that comes next. */
  firstDay: number
  onClose: () => void
  onStart: Start
}

/** A program's days, to look at and to begin. */
export const ProgramSheet = ({ program, firstDay, onClose, onStart }: Props) => (
  <Sheet bare visible={program !== null} onClose={onClose}>
    {program && <ProgramBody key={program.id} program={program} firstDay={firstDay} onStart={onStart} />}
  </Sheet>
)

function ProgramBody({ program, firstDay, onStart }: { program: Program; firstDay: number; onStart: Start }) {
  const { title, line, days } = program
  // Which day comes next may be known only after one was chosen.
  const [picked, setPicked] = useState<number | null>(null)
  const chosen = picked ?? Math.min(firstDay, days.length - 1)
  const day = days[chosen]
  if (!day) return null
  return (
    <SheetBody
      foot={<PrintedButton label={`Start ${day.label}`} icon="play" onPress={() => onStart(program, chosen)} />}
    >
      <SheetTitle text={title} />
      <Soft text={line} style={styles.line} />
      {days.length > 1 && (
        <ChipRow style={styles.days}>
          {days.map(({ label, short }, at) => (
            <Chip
              key={label}
              label={at === firstDay ? `${short}, next` : short}
              selected={at === chosen}
              onPress={() => setPicked(at)}
            />
          ))}
        </ChipRow>
      )}
      {day.exercises.map((exercise, at) => (
        <View key={exercise.name}>
          {at > 0 && <Rule />}
          <ExerciseRow exercise={exercise} />
        </View>
      ))}
      <Soft
        size={13}
        text={`The targets fill in grey, with the weight you lifted last time on each. Change anything as you go; it saves as ${day.label}.`}
        style={styles.note}
      />
    </SheetBody>
  )
}

function ExerciseRow({ exercise }: { exercise: ProgramExercise }) {
  const look = useNotebook()
  const x = dbFor(exercise.name, useLibrary())
  return (
    <View style={styles.row}>
      <ExercisePhoto id={x?.id} size={54} />
      <View style={styles.words}>
        <Text style={face(look, 'semibold', 15, { lineHeight: 20 })}>{exercise.name}</Text>
        <Soft size={13.5} text={targetLine(exercise)} />
        {x && <MuscleTags x={x} max={2} />}
      </View>
    </View>
  )
}

const styles = StyleSheet.create({
  line: { marginTop: 2, marginBottom: 14 },
  days: { marginBottom: 12 },
  row: { flexDirection: 'row', alignItems: 'center', gap: 12, paddingVertical: 2 },
  words: { flex: 1, gap: 3 },
  note: { marginTop: 14 },
})
