import { useIsFocused, useRouter } from 'expo-router'
import { useEffect } from 'react'
import { readTogether } from '@/core/data/together'
import { hasPath } from '@/core/paths'
import { useUserId } from '@/core/session/session'
import { useVisit } from '@/core/use-visit'
import { Page } from '@/ui/page'
import { TodayActions, TodayHeader } from './today-header'
import { TodayStack } from './today-stack'
import { useTodayView } from './use-today-view'

/** The signed-in person's home. */
export function Today() {
  const uid = useUserId()
  const today = useTodayView(uid)
  useWelcome(today.isNew)
  useVisit(readTogether)

  return (
    <Page refreshing={today.data.journal.refreshing} onRefresh={today.refresh}>
      <TodayHeader today={today} />
      <TodayActions onAdded={today.showAdded} />
      <TodayStack today={today} />
    </Page>
  )
}

/** Who hasn't said yet what to be called is asked first, in place of this screen. */
function useWelcome(isNew: boolean) {
  const router = useRouter()
  const focused = useIsFocused()
  useEffect(() => {
    if (isNew && focused && hasPath('/onboarding')) router.replace('/onboarding')
  }, [isNew, focused, router])
}
