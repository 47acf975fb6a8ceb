import { useCallback } from 'react'
import { useVisit } from '@/core/use-visit'
import { syncVisionAsks } from '../closing-store'

/** Others may have chosen another day for the weekly question, or ended a goal: the reminders follow what a visit shows. */
export const useVisionAsks = (uid: string) =>
  useVisit(
    useCallback(() => {
      if (uid) void syncVisionAsks(uid)
    }, [uid]),
  )
