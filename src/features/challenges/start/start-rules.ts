import {
  CHALLENGE_TEMPLATES,
  type ChallengeDraft,
  type ChallengeKind,
  type ChallengeTemplate,
  nextMonday,
  parseTarget,
  templateTarget,
} from '../challenge-rules'

/** The form of a new challenge, which is also its draft. */
export type StartForm = {
  /** Null: just me. */
  circleId: string | null
  title: string
  kind: ChallengeKind
  unit: string
  /** The unit is typed, not chosen. */
  ownUnit: boolean
  /** Null while it is the template's own number, which follows the circle's size. */
  target: string | null
  days: number
  start: 'today' | 'monday'
}

export const NEW_CHALLENGE: StartForm = {
  circleId: null,
  title: '',
  kind: 'amount',
  unit: 'km',
  ownUnit: false,
  target: '',
  days: 30,
  start: 'today',
}

export const titleOf = (template: ChallengeTemplate, solo: boolean) =>
  solo ? template.soloTitle : template.circleTitle

/** What a template fills in. Only a target for each member depends on the circle. */
export const fromTemplate = (template: ChallengeTemplate, solo: boolean): Partial<StartForm> => ({
  title: titleOf(template, solo),
  kind: template.kind,
  unit: template.unit ?? '',
  ownUnit: false,
  target: template.perMember && !solo ? null : String(templateTarget(template, solo, 1)),
  days: template.days,
})

/** Alone or with a circle: what a template has filled in and nobody has changed since follows. */
export function forCircle(form: StartForm, circleId: string | null): Partial<StartForm> {
  const [was, solo] = [form.circleId === null, circleId === null]
  const template = was !== solo && CHALLENGE_TEMPLATES.find((one) => form.title === titleOf(one, was))
  if (!template) return { circleId }
  const { target } = fromTemplate(template, was)
  const next = fromTemplate(template, solo).target
  return { circleId, title: titleOf(template, solo), target: form.target === target ? next : form.target }
}

/** The target as its field shows it. Empty while a circle's size isn't known yet. */
export function targetText({ target, circleId }: StartForm, size: number | null): string {
  if (target !== null) return target
  const template = CHALLENGE_TEMPLATES.find(({ perMember }) => perMember)
  if (!template || (circleId !== null && size === null)) return ''
  return String(templateTarget(template, circleId === null, size ?? 1))
}

export const startDay = ({ start }: StartForm, today: string) => (start === 'monday' ? nextMonday(today) : today)

/** The form as a challenge. */
export const draftOf = (form: StartForm, size: number | null, today: string): Omit<ChallengeDraft, 'id' | 'uid'> => ({
  circleId: form.circleId,
  title: form.title,
  kind: form.kind,
  unit: form.kind === 'amount' ? form.unit.trim() : null,
  target: parseTarget(targetText(form, size), form.kind, form.unit),
  startsOn: startDay(form, today),
  days: form.days,
})
