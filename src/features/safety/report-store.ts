import { cutText } from '@/core/cut-text'
import { type Answer, ask } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { isMissingSchema } from '@/core/data/missing-circles'

let asked: Promise<Answer<string[]>> | null = null

/** What the server takes reports of; null when that can't be told. Asked once while the app runs, unless it fails. */
export async function reportTargetTypes(): Promise<ReadonlySet<string> | null> {
  asked ??= ask(backend.rpc('report_target_types'), isMissingSchema)
  const answer = await asked
  if (answer.state === 'failed') asked = null
  return answer.state === 'ready' ? new Set(answer.value) : null
}

export type ReportReason = 'child_safety' | 'harassment' | 'sexual' | 'spam' | 'self_harm' | 'other'
export type ReportTarget = { targetType: string; targetId?: string }

const REFUSED_TYPE = /report.*target_type|only_concerns/

/**
 * Files a report; true also when this person had reported the same before. Where the server doesn't take the target,
 * `fallback` is reported in its place: a message's sender, for example.
 */
export async function sendReport(
  reporterId: string,
  target: ReportTarget,
  reason: ReportReason,
  details: string,
  fallback?: ReportTarget,
): Promise<boolean> {
  const row = {
    reporter_id: reporterId,
    target_type: target.targetType,
    ...(target.targetType === 'concern' ? {} : { target_id: target.targetId }),
    reason,
    details: cutText(details.trim(), 1000) || null,
  }
  const answer = await ask(backend.from('reports').insert(row))
  if (answer.state !== 'failed') return answer.state === 'ready'
  if (answer.why === 'taken') return true
  return fallback && REFUSED_TYPE.test(answer.message) ? sendReport(reporterId, fallback, reason, details) : false
}
