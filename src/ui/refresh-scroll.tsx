import { type ComponentProps, useState } from 'react'
import { ScrollView, StyleSheet } from 'react-native'
import { withAllInView } from '@/core/data/pages'
import { makeScrolled, ScrolledContext } from './as-needed'
import { PullToRefresh } from './pull-to-refresh'

type Props = Omit<ComponentProps<typeof ScrollView>, 'refreshControl'> & {
  /** Both as `useLoad` gives them. Without `onRefresh` the view only scrolls. */
  refreshing?: boolean
  onRefresh?: () => unknown
}

/** The scroll view of a screen, which loads anew when it is pulled down. */
export function RefreshScroll({ refreshing = false, onRefresh, onScroll, ...rest }: Props) {
  const [scrolled] = useState(makeScrolled)
  return (
    <ScrolledContext value={scrolled}>
      <ScrollView
        keyboardShouldPersistTaps="handled"
        scrollEventThrottle={100}
        {...rest}
        style={[styles.rest, rest.style]}
        onScroll={(event) => {
          scrolled.tell()
          onScroll?.(event)
        }}
        refreshControl={onRefresh && <PullToRefresh refreshing={refreshing} onRefresh={withAllInView(onRefresh)} />}
      />
    </ScrolledContext>
  )
}

// What stands below keeps its height, however long the content is.
const styles = StyleSheet.create({ rest: { flex: 1 } })
