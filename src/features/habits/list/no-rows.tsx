import { useT } from '@/core/look/texts'
import { SkeletonFeed } from '@/ui/motion/press'
import { EmptyState, LoadError } from '@/ui/states'

type Props = { loading: boolean; failed: boolean; onRetry: () => unknown; onNew: () => void }

/** Stands in place of the habits while there are none to show. */
export function NoRows({ loading, failed, onRetry, onNew }: Props) {
  const t = useT()
  if (loading) return <SkeletonFeed count={4} />
  if (failed) return <LoadError title={t('habits.loadFailed')} onRetry={onRetry} />
  return (
    <EmptyState
      icon="checkmark-circle-outline"
      title={t('habits.empty')}
      subtitle={t('habits.empty.sub')}
      action={{ label: t('habits.new'), onPress: onNew }}
    />
  )
}
