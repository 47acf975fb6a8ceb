import { useIsFocused, useRouter } from 'expo-router'
import { Component, type ReactNode, Suspense, useEffect } from 'react'
import { hasPath } from '@/core/paths'
import { useUserId } from '@/core/session/session'
import { Page } from '@/ui/page'
import { FIRST_CARDS, LATER_CARDS, type TodaySlot } from './today-cards'
import { TodayActions, TodayHeader } from './today-header'
import { type TodayView, useTodayView } from './use-today-view'

/** The signed-in person's home. */
export function Today() {
  const uid = useUserId()
  const today = useTodayView(uid)
  useWelcome(today.isNew)

  return (
    <Page refreshing={today.data.journal.refreshing} onRefresh={today.refresh}>
      <TodayHeader today={today} />
      <TodayActions />
      {today.data.begun && <Cards slots={FIRST_CARDS} today={today} />}
      {today.painted && <Cards slots={LATER_CARDS} today={today} />}
    </Page>
  )
}

function Cards({ slots, today }: { slots: TodaySlot[]; today: TodayView }) {
  return slots.map(({ name, when, card }) =>
    card && (!when || when(today)) ? (
      <CardGuard key={name}>
        <Suspense fallback={null}>{card(today)}</Suspense>
      </CardGuard>
    ) : null,
  )
}

/** A card that breaks is missing; the others stay. */
class CardGuard extends Component<{ children: ReactNode }> {
  state = { broken: false }

  static getDerivedStateFromError() {
    return { broken: true }
  }

  render() {
    return this.state.broken ? null : this.props.children
  }
}

/** Who hasn't said yet what to be called is asked first, in place of this screen. */
function useWelcome(isNew: boolean) {
  const router = useRouter()
  const focused = useIsFocused()
  useEffect(() => {
    if (isNew && focused && hasPath('/onboarding')) router.replace('/onboarding')
  }, [isNew, focused, router])
}
