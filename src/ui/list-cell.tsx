import type { ComponentProps } from 'react'
import { type LayoutChangeEvent, View } from 'react-native'

/**
 * A row's place in a recycling list. The list takes rows out while it is drawn anew, which may be interrupted: a row that
 * tells its size just then is no longer known, and the list throws. Its size doesn't matter any more.
 */
export const ListCell = ({ onLayout, ...rest }: ComponentProps<typeof View>) => (
  <View {...rest} onLayout={(event) => tell(onLayout, event)} />
)

function tell(list: ComponentProps<typeof View>['onLayout'], event: LayoutChangeEvent) {
  try {
    list?.(event)
  } catch {}
}
