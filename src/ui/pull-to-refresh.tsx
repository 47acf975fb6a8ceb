import type { ComponentProps } from 'react'
import { RefreshControl } from 'react-native'
import { useTheme } from '@/core/look/theme'

type Props = Omit<ComponentProps<typeof RefreshControl>, 'onRefresh'> & { onRefresh: () => unknown }

/** Given to a scroll view as its `refreshControl`. */
export function PullToRefresh({ onRefresh, ...rest }: Props) {
  const palette = useTheme()
  return (
    <RefreshControl
      {...rest}
      onRefresh={() => void onRefresh()}
      colors={[palette.action]}
      tintColor={palette.action}
      progressBackgroundColor={palette.cardRaised}
    />
  )
}
