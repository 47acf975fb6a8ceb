import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { dateWords } from '@/core/date-words'
import { daysBetween } from '@/core/days'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { useParams } from '@/core/use-params'
import { showDialog } from '@/platform/dialog'
import { select } from '@/ui/haptics'
import { CountUp } from '@/ui/motion-kit'
import { Card, CardHead, PageHeader, PrintedButton, QuietButton, SwitchRow } from '@/ui/notebook-kit'
import { Page } from '@/ui/page'
import { goBack, Soft } from '@/ui/screen-kit'
import { EmptyState, LoadError } from '@/ui/states'
import { ChallengeBar } from '../challenge-bar'
import { withWhom } from '../challenge-row'
import { formatAmount, mineWords, phaseOf, targetOf, unitWord } from '../challenge-rules'
import type { ChallengeView } from '../challenge-store'
import { ChallengeLogSheet, type Logging } from '../log-sheet'
import { HereToday } from './here-today'
import { CHEER, type ChallengeActions, useChallenge } from './use-challenge'

/** One challenge: its bar, who was there today, and one's own part. */
export default function ChallengeScreen() {
  const { id = '' } = useParams<{ id: string }>()
  return <ChallengeById key={id} id={id} />
}

function ChallengeById({ id }: { id: string }) {
  const page = useChallenge(id)
  const { load, view, action } = page
  const [chosen, setPrivate] = useState<boolean | null>(null)
  const [logging, setLogging] = useState<Logging | null>(null)
  const can = view && whatCan(view, page.today)
  // Whoever was kept off the list before they left isn't put on it by coming back.
  const isPrivate = chosen ?? view?.membership?.private ?? false

  const foot = can && (can.log || can.join) && (
    <PrintedButton
      icon={can.log ? 'create-outline' : undefined}
      label={
        can.log
          ? view.todayLog
            ? "Change today's log"
            : 'Log today'
          : can.again
            ? 'Join again'
            : 'Join this challenge'
      }
      loading={action.isBusy('join')}
      onPress={() =>
        can.log
          ? setLogging({ challenge: view.challenge, existing: view.todayLog })
          : page.join(isPrivate && view.challenge.circleId !== null)
      }
    />
  )
  return (
    <>
      <Page
        header={
          <PageHeader
            title={view?.challenge.title ?? 'Challenge'}
            eyebrow={view ? withWhom(view.challenge) : undefined}
            onBack={() => goBack('/plans')}
          />
        }
        load={load}
        failed="Couldn't load this challenge"
        foot={foot || undefined}
        error={(action.errorAt?.startsWith(CHEER) ? null : action.error) ?? page.listingError}
      >
        {() =>
          view && can ? (
            <>
              {view.incomplete && !load.failed && (
                <View style={styles.notice}>
                  <LoadError compact onRetry={load.reload} />
                </View>
              )}
              <Bar view={view} today={page.today} />
              {can.seeOthers && view.board?.hereToday && (
                <HereToday
                  view={view}
                  uid={page.uid}
                  canCheer={can.log}
                  isCheering={(id) => action.isBusy(CHEER + id)}
                  problemOf={(id) => action.errorOf(CHEER + id)}
                  onCheer={page.cheer}
                />
              )}
              {view.membership && (view.board || view.todayLog || can.again) && <Yours view={view} />}
              <Choices page={page} view={view} isPrivate={isPrivate} onPrivate={setPrivate} />
            </>
          ) : (
            <EmptyState
              icon="flag-outline"
              title="This challenge isn't here"
              subtitle="It may have been put away, or the link is old."
              action={{ label: 'Go back', onPress: () => goBack('/plans') }}
            />
          )
        }
      </Page>
      <ChallengeLogSheet
        logging={logging}
        onClose={() => setLogging(null)}
        onSaved={(todayLog, day) => {
          if (day === page.today) page.showLog(todayLog)
        }}
      />
    </>
  )
}

/** What the person may do: it follows from their membership and from where the challenge stands. */
function whatCan({ challenge, membership }: ChallengeView, today: string) {
  const phase = phaseOf(challenge, today)
  const isOpen = phase === 'running' || phase === 'lastDay'
  const isMember = membership !== null && membership.leftAt === null
  const again = membership !== null && !isMember
  return {
    phase,
    isMember,
    again,
    log: isMember && isOpen,
    join: !isMember && phase !== 'ended' && (challenge.circleId !== null || again),
    seeOthers: isOpen && challenge.circleId !== null,
  }
}

function Bar({ view: { challenge, board }, today }: { view: ChallengeView; today: string }) {
  const look = useNotebook()
  const { circleId, kind, unit, startsOn, endsOn } = challenge
  const target = targetOf(challenge, board)
  return (
    <Card>
      <CardHead title={circleId ? 'Together' : 'Your challenge'} right={`${daysBetween(startsOn, endsOn) + 1} days`} />
      {/* The header cuts a long name. */}
      {challenge.title.length > 40 && (
        <Text style={face(look, 'semibold', 16, { ...styles.name, lineHeight: 22 })}>{challenge.title}</Text>
      )}
      {board && (
        <View style={styles.figures}>
          <CountUp
            value={board.total}
            format={formatAmount}
            style={face(look, 'bold', 40, { lineHeight: 46, letterSpacing: -1 })}
          />
          <Text style={face(look, 'medium', 16, { ...styles.aim, color: look.inkSoft, lineHeight: 22 })}>
            of {formatAmount(target)} {unitWord(kind, unit, target)}
          </Text>
        </View>
      )}
      <View style={styles.bar}>
        <ChallengeBar challenge={challenge} board={board} today={today} height={10} />
      </View>
    </Card>
  )
}

function Yours({ view: { challenge, board, todayLog, membership } }: { view: ChallengeView }) {
  const look = useNotebook()
  const { kind, unit } = challenge
  const amount = todayLog?.amount ?? 0
  const today = kind === 'days' ? 'you showed up' : `${formatAmount(amount)} ${unitWord(kind, unit, amount)}`
  return (
    <Card>
      <CardHead title="Yours" right="Only you see this" />
      {board && (
        <Text style={face(look, 'medium', 16, { lineHeight: 22 })}>
          {mineWords(challenge, board.myTotal, board.myDays)}
        </Text>
      )}
      {todayLog && <Soft text={`Today: ${today}.${todayLog.note ? ` ${todayLog.note}` : ''}`} style={styles.under} />}
      {membership?.leftAt && (
        <Soft text="You left this challenge. What you logged stays in the total." style={styles.under} />
      )}
    </Card>
  )
}

type ChoicesProps = {
  page: ChallengeActions
  view: ChallengeView
  /** What was chosen before joining. */
  isPrivate: boolean
  onPrivate: (on: boolean) => void
}

/** Being listed, and leaving. */
function Choices({ page, view, isPrivate, onPrivate }: ChoicesProps) {
  const { challenge, membership } = view
  const can = whatCan(view, page.today)
  const isShared = challenge.circleId !== null
  const leave = () =>
    showDialog({
      title: 'Leave this challenge?',
      message: isShared
        ? 'Nobody is told. What you logged stays in the total.'
        : 'It leaves your lists. What you logged is kept.',
      buttons: [
        { text: 'Stay', style: 'cancel' },
        { text: 'Leave', style: 'destructive', onPress: page.leave },
      ],
    })
  return (
    <>
      {can.isMember && can.phase === 'upcoming' && (
        <Soft text={`Logging opens on ${dateWords(challenge.startsOn, 'shortDay')}.`} style={styles.opens} />
      )}
      {isShared && (can.join || can.log) && (
        <SwitchRow
          title="Keep me off Here today"
          line={can.log ? 'Your logs still count toward the bar.' : undefined}
          value={can.log ? (membership?.private ?? false) : isPrivate}
          onChange={(on) => {
            select()
            if (can.log) void page.setPrivate(on)
            else onPrivate(on)
          }}
          style={styles.choice}
        />
      )}
      {can.isMember && (
        <QuietButton
          tone="danger"
          label="Leave this challenge"
          disabled={page.action.isBusy('leave')}
          onPress={leave}
          style={styles.leave}
        />
      )}
    </>
  )
}

const styles = StyleSheet.create({
  notice: { marginBottom: 14 },
  name: { marginBottom: 8 },
  figures: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'baseline', columnGap: 8 },
  aim: { flexShrink: 1 },
  bar: { marginTop: 12 },
  under: { marginTop: 6 },
  opens: { marginBottom: 14 },
  choice: { marginBottom: 10 },
  leave: { alignSelf: 'flex-start', marginTop: 4 },
})
