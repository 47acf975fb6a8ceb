import { useEffect, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { useToday } from '@/core/day/use-today'
import { useUserId } from '@/core/session/session'
import { tickedLine } from '@/features/circles/habit-rules'
import type { ActivityKind } from '@/features/health/exercise-types'
import { FeelChips } from '@/features/workouts/feel-chips'
import { tap } from '@/ui/haptics'
import { Sheet } from '@/ui/motion/bottom-sheet'
import { go } from '@/ui/screen/navigation'
import { SheetTitle } from '@/ui/screen/words'
import { Soft, UndoLine } from '@/ui/screen-kit'
import { loadRecent, type Recent } from './add-store'
import { AgainSection } from './again-section'
import { AteSection } from './ate-section'
import { BodySection } from './body-section'
import { MovedSection } from './moved-section'
import { type AddSaves, useAddSaves } from './use-add-saves'

type Props = { visible: boolean; onClose: () => void }

/** Writes down what somebody did today, in a tap or two. */
export function AddToToday({ visible, onClose }: Props) {
  const uid = useUserId()
  const today = useToday()
  const saves = useAddSaves(uid, visible)
  const [kind, setKind] = useState<ActivityKind>('gym')
  const recent = useRecent(uid, today, visible, (last) => setKind(last))

  const close = () => {
    saves.clear()
    onClose()
  }
  const open = (href: string) => {
    tap()
    close()
    go(href)
  }
  const shared = { uid, saves, onOpen: open }
  return (
    <Sheet visible={visible} onClose={close} error={saves.error} foot={saves.result && <Results saves={saves} />}>
      <View style={styles.column}>
        <SheetTitle text="Add to today" />
        {recent ? (
          <>
            {recent.workouts.length > 0 && <AgainSection {...shared} today={today} workouts={recent.workouts} />}
            <MovedSection {...shared} kind={kind} onKind={setKind} />
            <AteSection uid={uid} saves={saves} foods={recent.foods} />
            <BodySection {...shared} today={today} recent={recent} />
          </>
        ) : (
          <Soft size={13.5} text="Getting your recent things…" />
        )}
      </View>
    </Sheet>
  )
}

/** Read anew at every opening. */
function useRecent(uid: string, today: string, visible: boolean, onKind: (kind: ActivityKind) => void): Recent | null {
  const [recent, setRecent] = useState<Recent | null>(null)
  // biome-ignore lint/correctness/useExhaustiveDependencies: the day and the callback are those of the opening
  useEffect(() => {
    if (!visible || !uid) return
    let open = true
    loadRecent(uid, today).then((loaded) => {
      if (!open) return
      setRecent(loaded)
      if (loaded.lastKind) onKind(loaded.lastKind)
    })
    return () => {
      open = false
      setRecent(null)
    }
  }, [visible, uid])
  return recent
}

/** What the last save did, and the way back. */
function Results({ saves }: { saves: AddSaves }) {
  const { result, ticks, busy } = saves
  const circles = tickedLine(ticks.map(({ circleName }) => circleName))
  return (
    <>
      {result && (
        <UndoLine text={result.text} label={busy === 'undo' ? 'Undoing' : 'Undo'} onUndo={result.undo && saves.undo} />
      )}
      {circles && <UndoLine text={circles} spoken="Undo the circle tick" onUndo={saves.undoTicks} />}
      {result?.sessionId && result.undo && <FeelChips key={result.sessionId} sessionId={result.sessionId} />}
    </>
  )
}

const styles = StyleSheet.create({
  column: { gap: 20 },
})
