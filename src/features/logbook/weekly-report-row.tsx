import { withValue } from '@/core/data/answer'
import { useLoad } from '@/core/data/use-load'
import { Card, SwitchRow } from '@/ui/notebook-kit'
import { useAction } from '@/ui/screen-kit'
import { loadWeeklyReport, setWeeklyReport } from './weekly-report'

/** The switch of the report on Sundays. It stands only where the server has one. */
export function WeeklyReportRow({ uid }: { uid: string }) {
  const { data, change, reload } = useLoad(
    `weekly-report:${uid}`,
    () => loadWeeklyReport(uid),
    ['weekly_report_prefs'],
    'weekly-report',
  )
  const action = useAction()
  if (data?.state !== 'ready') return null
  const turn = async (on: boolean) => {
    change((shown) => withValue(shown, () => on))
    const saved = await action.run('report', () => setWeeklyReport(on), {
      failed: "That didn't save. Try again.",
      feel: 'tap',
    })
    if (!saved) reload()
  }
  return (
    <Card>
      <SwitchRow
        title="Weekly report"
        line={action.error ?? 'Sundays at 7 pm: your own week in numbers, only to you.'}
        value={data.value}
        disabled={action.busy !== null}
        onChange={turn}
      />
    </Card>
  )
}
