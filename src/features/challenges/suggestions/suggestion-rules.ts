import { dateWords } from '@/core/date-words'
import { mondayOf, shiftDay } from '@/core/days'
import { circlePath } from '@/features/circles/circle-link'
import { type OpenVision, programName, type SuggestedCohort } from '@/features/cohorts/cohorts'
import type { Challenge } from '../challenge-rules'

/** Something to join that fits what the person does already. */
export type Suggestion = {
  /** Under which it is put away for good: "challenge:…". */
  key: string
  kind: 'cohort' | 'challenge' | 'team_goal'
  title: string
  why: string
  href: string
  /** The person's plan whose cohort this is. */
  planId?: string
}

/** What there is to suggest from. A source that isn't there, or couldn't be read, is empty. */
export type Sources = { cohorts: SuggestedCohort[]; challenges: Challenge[]; visions: OpenVision[] }

/** The team goals that are close to a plan of this type. */
const CLOSE: Record<string, string[]> = {
  fitness: ['fitness_cohort'],
  learning: ['study_group'],
  business: ['co_founders', 'mastermind'],
  journaling: ['friends', 'mastermind'],
  wellness: ['friends', 'family'],
}

/** Cohorts first, then challenges, then team goals: those close to one of the person's plans before the others. */
export function suggestionsFrom({ cohorts, challenges, visions }: Sources, planTypes: string[], today: string) {
  const close = new Set(planTypes.flatMap((type) => (Object.hasOwn(CLOSE, type) ? (CLOSE[type] ?? []) : [])))
  const isClose = ({ category }: OpenVision) => close.has(category)
  return [
    ...cohorts.map(
      ({ planId, templateId, weekStart, circleId, circleName }): Suggestion => ({
        key: `cohort:${circleId}`,
        kind: 'cohort',
        title: circleName,
        why: `For people who started ${programName(templateId)} ${weekWords(weekStart, today)}, as you did.`,
        href: circlePath(circleId),
        planId,
      }),
    ),
    ...challenges.map(
      (challenge): Suggestion => ({
        key: `challenge:${challenge.id}`,
        kind: 'challenge',
        title: challenge.title,
        why: `In ${challenge.circleName || 'a circle you are in'}, ${whenWords(challenge, today)}.`,
        href: `/challenge/${challenge.id}`,
      }),
    ),
    ...[...visions.filter(isClose), ...visions.filter((vision) => !isClose(vision))].map(
      (vision): Suggestion => ({
        key: `team_goal:${vision.id}`,
        kind: 'team_goal',
        title: vision.title,
        why: isClose(vision) ? 'Open to new members, and close to a plan you are on.' : 'Open to new members.',
        href: `/team/${vision.id}`,
      }),
    ),
  ]
}

const weekWords = (weekStart: string, today: string) =>
  weekStart === mondayOf(today) ? 'this week' : `the week of ${dateWords(weekStart, 'date')}`

function whenWords({ startsOn, endsOn }: Challenge, today: string): string {
  if (startsOn === shiftDay(today, 1)) return 'starts tomorrow'
  if (startsOn > today) return `starts ${dateWords(startsOn, 'date')}`
  return endsOn === today ? 'last day today' : `until ${dateWords(endsOn, 'date')}`
}
