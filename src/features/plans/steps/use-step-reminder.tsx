import { useState } from 'react'
import { useRemindReady } from '@/features/todos/remind-ready'
import { RemindAtTimeSheet } from '@/features/todos/remind-sheet'

type Step = { id: string; text: string; day?: string | null }

/** Reminds once of a week's step. Put the `sheet` beside the card; there is no `remind` where the server has no to-dos. */
export function useStepReminder() {
  const ready = useRemindReady()
  const [step, setStep] = useState<Step | null>(null)
  const [open, setOpen] = useState(false)
  return {
    remind: ready
      ? (next: Step) => {
          setStep(next)
          setOpen(true)
        }
      : undefined,
    sheet: step && (
      <RemindAtTimeSheet
        visible={open}
        title={step.text}
        link={{ kind: 'week_step', id: step.id }}
        stepDay={step.day}
        onClose={() => setOpen(false)}
      />
    ),
  }
}
