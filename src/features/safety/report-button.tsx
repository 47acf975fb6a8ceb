import { Suspense, useState } from 'react'
import { lazy } from '@/core/lazy'
import { MenuRow } from '@/ui/theme-kit'
import type { ReportTarget } from './report-store'

const ReportSheet = lazy(() => import('./report-sheet').then((file) => ({ default: file.ReportSheet })))

type Props = {
  /** "concern" for a worry that points at no item. */
  targetType: string
  /** May be missing while nothing is chosen. */
  targetId?: string
  label?: string
  /** What of theirs it is about, where that is no target of its own: staff read it above the details. */
  about?: string
  /** Its row was pressed. */
  onOpen?: () => void
  /** The sheet has closed. */
  onDone?: () => void
  /** It has closed after a report: what was reported is hidden from this person now. */
  onReported?: () => void
  /** Reported in its place where the server doesn't take the target: a message's sender, for example. */
  fallback?: ReportTarget
  /** Given at all, it says whether the sheet shows, and no row is drawn to open it. */
  open?: boolean
}

/** The app's one way to report what somebody else made: a row for its menu, with the sheet behind it. */
export function ReportButton({ label = 'Report', open, onOpen, onDone, ...rest }: Props) {
  const [pressed, setPressed] = useState(false)
  const visible = open ?? pressed
  // Once opened it stays, to slide down again.
  const [wanted, setWanted] = useState(visible)
  if (visible && !wanted) setWanted(true)
  const press = () => {
    setPressed(true)
    onOpen?.()
  }
  const close = () => {
    setPressed(false)
    onDone?.()
  }
  return (
    <>
      {open === undefined && <MenuRow danger icon="flag-outline" label={label} onPress={press} />}
      {wanted && (
        <Suspense fallback={null}>
          <ReportSheet visible={visible} onClose={close} {...rest} />
        </Suspense>
      )}
    </>
  )
}
