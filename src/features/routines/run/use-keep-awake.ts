import { useCallback } from 'react'
import { useVisit } from '@/core/use-visit'
import { keepAwake } from '@/platform/awake'

/** Keeps the phone's screen on while this one is in view and wants it. */
export function useKeepAwake(wanted: boolean) {
  useVisit(useCallback(() => (wanted ? keepAwake() : undefined), [wanted]))
}
