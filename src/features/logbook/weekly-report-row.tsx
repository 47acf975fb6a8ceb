import { withValue } from '@/core/data/answer'
import { useLoad } from '@/core/data/use-load'
import { tap } from '@/ui/haptics'
import { Card, SwitchRow } from '@/ui/notebook-kit'
import { useLastPress } from '@/ui/screen-kit'
import { loadWeeklyReport, setWeeklyReport } from './weekly-report'

/** The switch of the report on Sundays. It stands only where the server has one. */
export function WeeklyReportRow({ uid }: { uid: string }) {
  const { data, change, reload } = useLoad(
    `weekly-report:${uid}`,
    () => loadWeeklyReport(uid),
    ['weekly_report_prefs'],
    'weekly-report',
  )
  const last = useLastPress<boolean>('weekly report', {
    failed: "That didn't save. Try again.",
    stored: (_uid, on) => change((shown) => withValue(shown, () => on)),
  })
  if (data?.state !== 'ready') return null
  const before = data.value
  const turn = async (on: boolean) => {
    tap()
    // One that failed may have arrived all the same.
    if ((await last.press(uid, before, on, setWeeklyReport)) === before) void reload()
  }
  return (
    <Card>
      <SwitchRow
        title="Weekly report"
        line={last.errorOf(uid) ?? 'Sundays at 7 pm: your own week in numbers, only to you.'}
        value={last.shown(uid, before)}
        onChange={turn}
      />
    </Card>
  )
}
