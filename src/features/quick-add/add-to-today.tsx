import { useEffect, useEffectEvent, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { useLoad } from '@/core/data/use-load'
import { useToday } from '@/core/day/use-today'
import { useUserId } from '@/core/session/session'
import { loadRecentFoods } from '@/features/food/food-store'
import type { ActivityKind } from '@/features/health/exercise-types'
import { tap } from '@/ui/haptics'
import { Sheet } from '@/ui/motion/bottom-sheet'
import { Skeleton } from '@/ui/motion/press'
import { SheetBody } from '@/ui/motion/sheet-body'
import { go } from '@/ui/screen/navigation'
import { useStill } from '@/ui/use-still'
import { loadBody, loadRecent } from './add-store'
import { AgainSection } from './again-section'
import { AteSection } from './ate-section'
import { BodySection } from './body-section'
import { MovedSection } from './moved-section'
import { Section } from './parts'
import { Results } from './results'
import { type AddSaves, useAddSaves } from './use-add-saves'

type Props = { visible: boolean; onClose: () => void }

/** Writes down what somebody did today, in a tap or two. */
export function AddToToday({ visible, onClose }: Props) {
  const uid = useUserId()
  const today = useToday()
  const saves = useAddSaves(uid, visible)
  const [isScrolled, setScrolled] = useState(false)

  const close = () => {
    saves.clear()
    setScrolled(false)
    onClose()
  }
  const open = (href: string) => {
    tap()
    close()
    go(href)
  }
  return (
    <Sheet bare label={TITLE} visible={visible} onClose={close}>
      <Results title={TITLE} saves={saves} isOver={isScrolled} />
      <SheetBody onScroll={({ nativeEvent }) => setScrolled(nativeEvent.contentOffset.y > 0)}>
        <View style={styles.column}>
          <Sections uid={uid} today={today} saves={saves} onOpen={open} />
        </View>
      </SheetBody>
    </Sheet>
  )
}

const TITLE = 'Add to today'
const READ_MS = 700
/** The sheet grows upwards: what comes late at its end would lift everything above. */
const CHIP = 35

type SectionsProps = { uid: string; today: string; saves: AddSaves; onOpen: (href: string) => void }

/** One can write at once. What is offered again stands where it stood last time, and is read anew at every opening. */
function Sections({ uid, today, saves, onOpen }: SectionsProps) {
  const [chosen, setKind] = useState<ActivityKind | null>(null)
  const again = useLoad(`add-again:${uid}`, () => loadRecent(uid), ['activity_sessions'], 'add-again').data
  const eaten = useLoad(`add-foods:${uid}`, () => loadRecentFoods(uid), ['food_logs'], 'add-foods').data
  const { recent, foods } = useStill({ recent: again, foods: eaten }, saves.busy.length > 0)
  const body = useLoad(`add-body:${uid}:${today}`, () => loadBody(uid, today), ['mood_checkins'], 'add-body')
  const kind = chosen ?? recent?.lastKind ?? 'gym'
  // Once somebody could have read it, no late answer changes it under their finger.
  const hold = useEffectEvent(() => setKind(kind))
  useEffect(() => {
    const timer = setTimeout(() => hold(), READ_MS)
    return () => clearTimeout(timer)
  }, [])
  const shared = { uid, saves, onOpen }
  return (
    <>
      {!!recent?.workouts.length && <AgainSection {...shared} today={today} workouts={recent.workouts} />}
      <MovedSection {...shared} kind={kind} onKind={setKind} />
      <AteSection uid={uid} saves={saves} eaten={foods} />
      {body.data && <BodySection {...shared} today={today} body={body.data} />}
      {body.loading && (
        <Section title="Body">
          <Skeleton height={CHIP} />
        </Section>
      )}
    </>
  )
}

const styles = StyleSheet.create({
  column: { gap: 20, paddingTop: 20 },
})
