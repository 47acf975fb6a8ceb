import type { ComponentRef, RefObject } from 'react'
import type { View } from 'react-native'

/** On the phone `pointerEvents: 'none'` keeps all fingers off what a view holds. */
export const useOutOfReach = (_view: RefObject<ComponentRef<typeof View> | null>, _away: boolean): void => {}
