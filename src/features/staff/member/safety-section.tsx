/*
 * Shows a member's restrictions and reports, and lets staff lift the pause in force or decide on a
 * new one. The record comes from one load. A decision goes from a chip through `useDecision` and
 * the reason sheet, a lift goes through `end`, and both read the record again afterwards. While
 * either is under way the chips are disabled, so the two can't be started over each other from
 * there.
 */
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { useLoad } from '@/core/data/use-load'
import { ago, dateWords, timeWords } from '@/core/date-words'
import { useNow } from '@/core/day/use-today'
import { createdDay } from '@/core/days'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import type { StaffMember } from '@/features/safety/my-staff'
import { ReasonSheet } from '@/features/safety/reason-sheet'
import { Card, Chip, SkeletonCard } from '@/ui/notebook-kit'
import { ChipRow, ErrorLine, Soft, useAction } from '@/ui/screen-kit'
import { LoadError } from '@/ui/states'
import { Notice, Tag } from '@/ui/theme-kit'
import { decisionsOf, useDecision } from '../decisions'
import { LEFT_TO, REASON_WORDS, STAFF_REFUSALS, TARGET_WORDS, UNSURE, wordOf } from '../staff-words'
import { inForce, lift, loadSafety } from './member-store'

/**
 * Needs a word for each restriction kind. "Warned" appears only in the history, since `inForce`
 * passes over warnings.
 */
const KINDS = { warn: 'Warned', timeout: 'Paused', suspend: 'Suspended', ban: 'Banned' }

type Props = { staff: StaffMember; userId: string; isSelf: boolean }

/** What was decided about somebody, and what can be. */
export function SafetySection({ staff, userId, isSelf }: Props) {
  const look = useNotebook()
  const now = useNow()
  // The last argument is the same name that `lift` hands to `changed`.
  const load = useLoad(`staff-safety:${userId}`, () => loadSafety(userId), ['moderation_actions'])
  const lifting = useAction()
  const [said, setSaid] = useState<string | null>(null)
  // Kept apart from `said`, because each shows in its own place. Whichever action comes next
  // clears the other's message, so that an old success doesn't contradict the new state.
  const [lifted, setLifted] = useState<string | null>(null)
  const onDecided = () => {
    setLifted(null)
    setSaid('Done. They have been told, with your reason.')
    return load.reload()
  }
  // The reload also serves as `onUnsure`: without a ready answer the decision may still hold, and
  // the fresh record shows whether it does.
  const decision = useDecision('user', userId, onDecided, load.reload)
  const record = load.data?.state === 'ready' ? load.data.value : null
  // Only a failure without a record replaces the section; as long as an earlier record is there,
  // it stays on the screen.
  if (load.failed && !record) {
    return <LoadError compact title="Couldn't load this account's safety record" onRetry={load.reload} />
  }
  if (!record) return <SkeletonCard height={120} />
  const { restrictions, filed, against, left_to: turn } = record
  // A text here replaces the decision chips. Whose turn it is comes first, then the open child
  // case; with neither, the value is falsy and the chips appear.
  const instead = turn ? wordOf(LEFT_TO, turn) : record.child_case && STAFF_REFUSALS['staff:child_case']
  // A missing end counts as the latest: with a suspension of 2 days and a ban without an end, the
  // ban is chosen and the notice leaves out "until".
  const pause = inForce(restrictions, now)
  const until = pause?.ends_at
  const faint = face(look, 'regular', 13, { lineHeight: 18, color: look.inkSoft })

  // Lifts one restriction by its id. Both messages are cleared first, so that nothing from an
  // earlier action stands beside the new attempt.
  const end = (id: string) => {
    setSaid(null)
    setLifted(null)
    // A plain variable carries the answer from `write` to `after`. State wouldn't do, since
    // `after` would still see the value from the render in which it was created.
    let left: string | null = null
    const write = async () => {
      const answer = await lift(id)
      if (answer.state === 'ready') left = answer.value
      return answer
    }
    void lifting.run('lift', write, {
      failed: { ...STAFF_REFUSALS, offline: UNSURE, otherwise: 'Could not lift it. Try again.' },
      after: async () => {
        // Awaited before the message is set, so that "Lifted" doesn't appear beside the notice of
        // the pause just ended.
        await load.reload()
        // Another restriction may outlast the lifted one: if `left` is "suspended", this reads
        // "They are still suspended."
        setLifted(left ? `Lifted. They are still ${left}.` : 'Lifted. They can post to others again.')
      },
    })
  }

  // The history stops at ten rows and the reports at five, but the count covers them all: with 12
  // reports, "Reports about this account: 12" stands above five lines.
  return (
    <>
      {pause && (
        <Notice
          icon="pause-circle-outline"
          text={`${KINDS[pause.kind]}${
            until ? ` until ${dateWords(createdDay(until), 'dateAndYear')}, ${timeWords(new Date(until))}` : ''
          }. Reason: ${pause.reason ?? ''}`}
          action="Lift"
          onAction={lifting.busy ? undefined : () => end(pause.id)}
        />
      )}
      {(lifting.busy || lifted) && <Soft text={lifting.busy ? 'Lifting…' : (lifted ?? '')} style={styles.line} />}
      <ErrorLine text={lifting.error} />
      {restrictions.length > 0 && (
        <Card>
          {restrictions.slice(0, 10).map(({ id, kind, reason, lifted_at, created_at }) => (
            <View key={id} style={styles.row}>
              <Tag tone={kind === 'ban' ? 'danger' : 'plain'} label={KINDS[kind]} />
              <Text numberOfLines={2} style={face(look, 'regular', 14, { flex: 1, lineHeight: 20 })}>
                {`${reason ?? ''}${lifted_at ? ' · lifted' : ''}`}
              </Text>
              <Text style={faint}>{ago(created_at, new Date(now))}</Text>
            </View>
          ))}
        </Card>
      )}
      <Card>
        <Soft
          text={
            against.length === 0 ? 'No reports about this account.' : `Reports about this account: ${against.length}`
          }
        />
        <Soft text={filed.length === 0 ? 'Has not reported anything.' : `Reports they filed: ${filed.length}`} />
        {against.slice(0, 5).map((report) => (
          <Text key={report.id} style={[faint, styles.report]}>
            {[
              wordOf(REASON_WORDS, report.reason),
              wordOf(TARGET_WORDS, report.target_type),
              report.status,
              ago(report.created_at, new Date(now)),
            ].join(' · ')}
          </Text>
        ))}
      </Card>
      {!isSelf && instead && (
        <Card>
          <Soft text={instead} />
        </Card>
      )}
      {!isSelf && !instead && (
        <Card>
          <Soft
            text="Pause only what reaches other people. Their journal and everything private keep working."
            style={styles.line}
          />
          <ChipRow>
            {decisionsOf(staff).map((one) => (
              // "Lifted" would contradict what is decided before its answer.
              <Chip
                key={one.label}
                label={one.label}
                disabled={decision.busy || lifting.busy !== null}
                onPress={() => decision.choose(one)}
              />
            ))}
          </ChipRow>
          <ErrorLine text={decision.error} />
        </Card>
      )}
      {said && <Soft text={said} style={styles.line} />}
      <ReasonSheet {...decision.sheet} />
    </>
  )
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: 8, marginBottom: 8 },
  report: { marginTop: 4 },
  line: { marginBottom: 10 },
})
