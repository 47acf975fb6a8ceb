import { cutText } from '@/core/cut-text'
import { type Answer, ask } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { pauseWords } from '@/core/data/pause-words'
import { addOnce } from '@/core/data/writes'

let asked: Promise<Answer<string[]>> | null = null

/** What the server takes reports of; null when that can't be told. Asked once while the app runs, unless it fails. */
export async function reportTargetTypes(): Promise<ReadonlySet<string> | null> {
  asked ??= ask(backend.rpc('report_target_types'))
  const answer = await asked
  if (answer.state === 'failed') asked = null
  return answer.state === 'ready' ? new Set(answer.value) : null
}

export type ReportReason = 'child_safety' | 'harassment' | 'sexual' | 'spam' | 'self_harm' | 'other'
export type ReportTarget = { targetType: string; targetId?: string }

const REFUSED_TYPE = /report.*target_type|only_concerns/

/** As a person filled it in. Its id is made with the form, and stays until the report is filed. */
export type Report = ReportTarget & { id: string; reason: ReportReason; details: string }

/**
 * Files a report; true also when this person had reported the same before. Where the server doesn't take the target,
 * `fallback` is reported in its place: a message's sender, for example. Words: why no more are taken for now.
 */
export async function sendReport(
  reporterId: string,
  report: Report,
  fallback?: ReportTarget,
): Promise<boolean | string> {
  const row = {
    id: report.id,
    reporter_id: reporterId,
    target_type: report.targetType,
    ...(report.targetType === 'concern' ? {} : { target_id: report.targetId }),
    reason: report.reason,
    details: cutText(report.details.trim(), 1000) || null,
  }
  // Nothing takes back what was reported first: other words make a report of their own, where there may be two.
  const answer = await addOnce('reports', row, {
    tells: ['target_type', 'target_id', 'reason', 'details'],
  })
  if (answer.state !== 'failed') return answer.state === 'ready'
  if (answer.why === 'taken') return true
  const later = pauseWords(answer)
  if (later) return later
  return fallback && REFUSED_TYPE.test(answer.message) ? sendReport(reporterId, { ...report, ...fallback }) : false
}
