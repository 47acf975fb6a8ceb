import { useState } from 'react'
import { ReportButton } from '@/features/safety/report-button'
import { useReportTargets } from '@/features/safety/use-report-targets'
import { LinkText } from '@/ui/screen-kit'

type Props = {
  type: 'team_comment' | 'team_note'
  id: string
  /** Who wrote it. */
  name: string
  onReported: () => void
}

/** Below what somebody else wrote in a goal: into an open one come strangers. */
export function ReportLink({ type, id, name, onReported }: Props) {
  const reportable = useReportTargets()
  const [open, setOpen] = useState(false)
  if (!reportable?.has(type)) return null
  return (
    <>
      <LinkText label="Report" spoken={`Report what ${name} wrote`} tone="quiet" onPress={() => setOpen(true)} />
      <ReportButton targetType={type} targetId={id} open={open} onDone={() => setOpen(false)} onReported={onReported} />
    </>
  )
}
