import type { PointerType } from 'react-native-gesture-handler'

/** On a phone all is done by finger, and what a message says is copied from its menu. */
export const isMouse = (_pointer: PointerType): boolean => {
  'worklet'
  return false
}
export const isSelecting = (): boolean => false
export const selectable: object = {}
export const rightClick = (_open: () => void): object => ({})
