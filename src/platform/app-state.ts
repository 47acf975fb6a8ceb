import { AppState } from 'react-native'

/** Calls back each time the app comes to the foreground ('active') or leaves it ('background'). */
export function onAppState(listener: (state: 'active' | 'background') => void): () => void {
  const subscription = AppState.addEventListener('change', (state) => {
    if (state === 'active' || state === 'background') listener(state)
  })
  return () => subscription.remove()
}

/** Whether somebody can see the app just now. */
export const isInFront = (): boolean => AppState.currentState !== 'background'
