import { Suspense } from 'react'
import { lazy } from '@/core/lazy'
import { PROGRAM_LETTERS_VISIBLE } from '@/core/switches'

type Props = {
  planId: string
  /** The ready program that the plan was made from. */
  templateId: string | null
  planTitle: string
  /** How many of the plan's days have come, all of them once it is over; null before the first. */
  day: number | null
}

const WeeklyLetters = lazy(async () => ({ default: (await import('./weekly-letters')).WeeklyLetters }))

/** For a program's members: a letter from the app for each of its weeks. */
export function ProgramLetters({ templateId, ...rest }: Props) {
  if (!PROGRAM_LETTERS_VISIBLE || !templateId) return null
  return (
    <Suspense fallback={null}>
      <WeeklyLetters templateId={templateId} {...rest} />
    </Suspense>
  )
}
