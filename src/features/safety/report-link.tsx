import { useState } from 'react'
import { LinkText } from '@/ui/screen-kit'
import { ReportButton } from './report-button'
import { useReportTargets } from './use-report-targets'

type Props = {
  type: 'comment' | 'team_comment' | 'team_note'
  id: string
  /** Who wrote it. */
  name: string
  onReported: () => void
}

/** Reports what somebody else wrote, from among the quiet links below it. */
export function ReportLink({ type, id, name, onReported }: Props) {
  const reportable = useReportTargets()
  const [open, setOpen] = useState(false)
  // Every server takes reports of comments: their link needn't wait for its answer.
  if (type !== 'comment' && !reportable?.has(type)) return null
  return (
    <>
      <LinkText label="Report" spoken={`Report what ${name} wrote`} tone="quiet" onPress={() => setOpen(true)} />
      <ReportButton targetType={type} targetId={id} open={open} onDone={() => setOpen(false)} onReported={onReported} />
    </>
  )
}
