import { Suspense } from 'react'
import { lazy } from '@/core/lazy'
import { Sheet } from '@/ui/motion-kit'
import type { DbExercise } from './words'

// All the steps come with it.
const ExerciseDetail = lazy(() => import('./exercise-detail').then((file) => ({ default: file.ExerciseDetail })))

type Props = {
  /** Without a name or an exercise the sheet is closed. */
  name: string | null
  x: DbExercise | null
  bodyweight: boolean
  onClose: () => void
}

/** How an exercise is done, over the workout. */
export function ExerciseDetailSheet({ name, x, bodyweight, onClose }: Props) {
  return (
    <Sheet bare visible={name !== null && x !== null} onClose={onClose}>
      <Suspense fallback={null}>
        {name !== null && x && <ExerciseDetail key={x.id} name={name} x={x} bodyweight={bodyweight} />}
      </Suspense>
    </Sheet>
  )
}
