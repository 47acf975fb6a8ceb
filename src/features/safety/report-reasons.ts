import type { ReportReason } from './report-store'

export type ReasonChoice = { key: ReportReason; label: string; hint: string }

const REASONS: ReasonChoice[] = [
  { key: 'harassment', label: 'Harassment or bullying', hint: 'Targeted abuse, threats, or cruelty.' },
  { key: 'sexual', label: 'Sexual content', hint: 'Explicit material, or content involving a minor.' },
  { key: 'spam', label: 'Spam or scam', hint: 'Advertising, links, or impersonation.' },
  { key: 'self_harm', label: 'Self harm risk', hint: 'Someone may be in danger.' },
  { key: 'other', label: 'Something else', hint: 'Tell us what is wrong.' },
]

const CHILD_SAFETY: ReasonChoice = {
  key: 'child_safety',
  label: 'A child may be at risk',
  hint: 'Sexual content involving a minor, or an adult targeting a child.',
}

/** The reasons offered. Servers that take concerns also have a lane of its own for children. */
export function reasonsFor(targetType: string, accepted: ReadonlySet<string> | null): ReasonChoice[] {
  const offered = REASONS.filter(({ key }) => key !== 'spam' || targetType !== 'concern')
  if (!accepted?.has('concern')) return offered
  return [
    CHILD_SAFETY,
    ...offered.map((reason) => (reason.key === 'sexual' ? { ...reason, hint: 'Explicit material.' } : reason)),
  ]
}

/** A concern points at nothing: its words must say what it is about. */
export const saysEnough = (targetType: string, details: string): boolean =>
  targetType !== 'concern' || [...details.trim()].length >= 3

const HIDDEN = ['entry', 'thought', 'community_post', 'community_reply', 'team_comment', 'team_note']

export function thanksFor(targetType: string): string {
  if (targetType === 'concern') {
    return 'Thank you. Someone will read this. You will not be named to anyone you wrote about.'
  }
  return HIDDEN.includes(targetType)
    ? 'Someone will look at this. It is hidden from you now, and the person will not know it was you.'
    : 'Someone will look at this. The person will not know it was you.'
}

export const NOTES: Partial<Record<ReportReason, string>> = {
  self_harm:
    'If someone is in immediate danger, please contact local emergency services as well. A report alone may not reach anyone quickly enough.',
  child_safety:
    "If a child is in danger right now, call your local emergency number first. Please don't save, copy or share the content, even to report it. These reports are looked at first.",
}
