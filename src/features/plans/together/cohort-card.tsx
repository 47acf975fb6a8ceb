import { useState } from 'react'
import { StyleSheet } from 'react-native'
import { withValue } from '@/core/data/answer'
import { useLoad } from '@/core/data/use-load'
import { dateWords } from '@/core/date-words'
import { useToday } from '@/core/day/use-today'
import { mondayOf } from '@/core/days'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { circlePath } from '@/features/circles/circle-link'
import { joinCohort, loadMyCohort, loadSuggestedCohorts, programName } from '@/features/cohorts/cohorts'
import { Card, CardHead, QuietButton } from '@/ui/notebook-kit'
import { ErrorLine, go, Soft, useAction } from '@/ui/screen-kit'
import { LoadError } from '@/ui/states'

type Props = {
  planId: string
  /** The ready program that the plan was made from. */
  templateId: string | null
  startDate: string
  /** Neither finished nor past its end. */
  running: boolean
}

/** For a program's members: the circle of those who began it in the same week. */
export function CohortCard(props: Props) {
  const { templateId, running } = props
  return templateId && running ? <Cohort {...props} templateId={templateId} /> : null
}

async function loadCohort(templateId: string, week: string, planId: string) {
  const [mine, suggested] = await Promise.all([loadMyCohort(templateId, week), loadSuggestedCohorts()])
  if (mine.state !== 'ready') return mine
  if (suggested.state !== 'ready') return suggested
  const value = { circleId: mine.value, canJoin: suggested.value.some((cohort) => cohort.planId === planId) }
  return { state: 'ready' as const, value }
}

function Cohort({ planId, templateId, startDate }: Props & { templateId: string }) {
  const look = useNotebook()
  const today = useToday()
  const week = mondayOf(startDate)
  const { data, failed, reload, change } = useLoad(
    `cohort:${planId}:${week}`,
    () => loadCohort(templateId, week, planId),
    ['program_cohorts', 'circle_members'],
  )
  const action = useAction()
  const [isGone, setGone] = useState(false)
  // Until it was there once, a failure says nothing about cohorts.
  const [wasSeen, setSeen] = useState(false)
  if (data && !wasSeen) setSeen(true)

  const head = <CardHead title="Cohort" right={`Week of ${dateWords(week, 'date')}`} />
  if (!data && failed && wasSeen) {
    return (
      <Card style={styles.card}>
        {head}
        <LoadError compact title="Couldn't load your cohort" onRetry={reload} />
      </Card>
    )
  }
  if (data?.state !== 'ready' || isGone) return null
  const { circleId, canJoin } = data.value
  const isThisWeek = week === mondayOf(today)
  const canStart = week >= mondayOf(today)
  if (!circleId && !canJoin && !canStart) return null

  const enter = () => {
    let joined = ''
    const join = async () => {
      const outcome = await joinCohort(planId)
      if (outcome.ok) {
        change((now) => withValue(now, (value) => ({ ...value, circleId: outcome.value })))
        joined = outcome.value
        return null
      }
      if (outcome.message === null) setGone(true)
      return outcome.message ?? ''
    }
    void action.run('join', join, { open: () => joined && go(circlePath(joined)) })
  }
  const program = programName(templateId)
  return (
    <Card style={styles.card}>
      {head}
      <Text style={face(look, 'medium', 15, { lineHeight: 21 })}>
        {LINES[circleId ? 'in' : canJoin ? 'join' : 'start'](program, isThisWeek)}
      </Text>
      {circleId ? (
        <QuietButton label="Open" onPress={() => go(circlePath(circleId))} style={styles.open} />
      ) : (
        <>
          <Soft text="The circle sees your name, never your plan." />
          <QuietButton
            label={action.busy ? (canJoin ? 'Joining…' : 'Starting…') : canJoin ? 'Join' : 'Start'}
            disabled={action.busy !== null}
            onPress={enter}
            style={styles.open}
          />
        </>
      )}
      <ErrorLine text={action.error} />
    </Card>
  )
}

const LINES = {
  in: (_: string, isThisWeek: boolean) => `You are in ${isThisWeek ? 'this' : 'your'} week's cohort.`,
  join: (program: string, isThisWeek: boolean) =>
    isThisWeek
      ? `Others started ${program} this week. Join this week's cohort circle.`
      : `Others started ${program} the week you did. Join that week's cohort circle.`,
  start: (program: string, isThisWeek: boolean) =>
    isThisWeek
      ? `Start this week's ${program} cohort circle. People who begin it this week can join you.`
      : `Start a ${program} cohort circle for the week your plan begins. People who begin it that week can join you.`,
}

const styles = StyleSheet.create({ card: { gap: 10 }, open: { alignSelf: 'flex-start', marginTop: 2 } })
