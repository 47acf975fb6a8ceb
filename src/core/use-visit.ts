import { useIsFocused } from 'expo-router'
import { type EffectCallback, useEffect } from 'react'

/**
 * Runs an effect whenever its screen comes into view, and its clean-up when the screen leaves it. The router's own hook
 * waits for an event that it can miss while the screens change over, as they do at the moment of signing in.
 */
export function useVisit(effect: EffectCallback) {
  const inView = useIsFocused()
  useEffect(() => (inView ? effect() : undefined), [inView, effect])
}
