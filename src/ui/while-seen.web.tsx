import { useIsFocused } from 'expo-router'
import { Activity, type ReactNode } from 'react'

/** In a browser a covered screen has no size, and a list that measures its rows finds room for all of them: so it rests. */
export const WhileSeen = ({ children }: { children: ReactNode }) => (
  <Activity mode={useIsFocused() ? 'visible' : 'hidden'}>{children}</Activity>
)

/** For a list that rests by itself. */
export const useIsSeen = useIsFocused
