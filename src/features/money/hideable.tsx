import type { ReactNode } from 'react'
import type { StyleProp, ViewStyle } from 'react-native'
import { tap } from '@/ui/haptics'
import { Pressable } from '@/ui/pressable'
import type { Amounts } from './use-amounts'

type Props = { amounts: Pick<Amounts, 'masked' | 'reveal'>; children: ReactNode; style?: StyleProp<ViewStyle> }

/**
 * Holds what tells an amount, written by the same `useAmounts()`. While that is masked it is a button, and a press shows all
 * amounts of the screen. It mustn't stand within another button: a row ends before it.
 */
export function Hideable({ amounts, children, style }: Props) {
  if (!amounts.masked) return children
  return (
    <Pressable
      role="button"
      aria-label="Show amounts"
      hitSlop={12}
      onPress={() => {
        tap()
        amounts.reveal()
      }}
      style={style}
    >
      {children}
    </Pressable>
  )
}
