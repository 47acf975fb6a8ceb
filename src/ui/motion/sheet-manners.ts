import type { ComponentRef, RefObject } from 'react'
import type { View } from 'react-native'

export type Manners = { panel: RefObject<ComponentRef<typeof View> | null>; up: boolean; onClose: () => void }

/** The phone's own window takes the focus, gives it back, and reports the back button. */
export const SheetManners = (_: Manners) => null
