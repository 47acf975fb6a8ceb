import { Suspense, useState } from 'react'
import { lazy } from '@/core/lazy'
import { Sheet } from '@/ui/motion-kit'
import type { PickerGroup } from './search'

const ExercisePicker = lazy(() => import('./exercise-picker').then((file) => ({ default: file.ExercisePicker })))

type Props = {
  visible: boolean
  onClose: () => void
  /** The name of a known exercise, or one of the person's own. The sheet asks to be closed by itself. */
  onAdd: (name: string) => void
}

/** Where an exercise is looked for and added to a workout. */
export function AddExerciseSheet({ visible, onClose, onAdd }: Props) {
  // What was looked for stays until something was added; the chosen group stays for good.
  const [typed, setTyped] = useState('')
  const [group, setGroup] = useState<PickerGroup>('Chest')
  const add = (name: string) => {
    onAdd(name)
    setTyped('')
    onClose()
  }
  return (
    <Sheet bare visible={visible} onClose={onClose} label="Add an exercise">
      <Suspense fallback={null}>
        <ExercisePicker typed={typed} onType={setTyped} group={group} onGroup={setGroup} onAdd={add} />
      </Suspense>
    </Sheet>
  )
}
