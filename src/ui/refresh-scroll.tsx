import type { ComponentProps } from 'react'
import { ScrollView } from 'react-native'
import { PullToRefresh } from './pull-to-refresh'

type Props = Omit<ComponentProps<typeof ScrollView>, 'refreshControl'> & {
  /** Both as `useLoad` gives them. Without `onRefresh` the view only scrolls. */
  refreshing?: boolean
  onRefresh?: () => unknown
}

/** The scroll view of a screen, which loads anew when it is pulled down. */
export function RefreshScroll({ refreshing = false, onRefresh, ...rest }: Props) {
  return (
    <ScrollView
      keyboardShouldPersistTaps="handled"
      {...rest}
      refreshControl={onRefresh && <PullToRefresh refreshing={refreshing} onRefresh={onRefresh} />}
    />
  )
}
