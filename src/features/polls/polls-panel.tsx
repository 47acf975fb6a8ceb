import { useState } from 'react'
import { ActivityIndicator, StyleSheet, View } from 'react-native'
import { changed } from '@/core/data/changed'
import { useDraft } from '@/core/data/use-draft'
import { useLoad } from '@/core/data/use-load'
import { nextDays } from '@/core/date-words'
import { isoDay } from '@/core/days'
import { useNotebook } from '@/core/look/notebook'
import type { Places } from '@/core/places'
import { canModerate } from '@/features/circles/members/members-store'
import { ReportButton } from '@/features/safety/report-button'
import { useTermsGate } from '@/features/safety/terms-gate'
import { useHidden } from '@/features/safety/use-hidden'
import { useReportTargets } from '@/features/safety/use-report-targets'
import { FieldsShut } from '@/ui/fields-shut'
import { ButtonRow } from '@/ui/foot'
import { Gliding, Sheet } from '@/ui/motion-kit'
import { PrintedButton, QuietButton, Rule } from '@/ui/notebook-kit'
import { SheetTitle, Soft, useAction } from '@/ui/screen-kit'
import { LoadError } from '@/ui/states'
import { EMPTY_POLL_DRAFT, optionsOf } from './draft-rules'
import { PollBlock } from './poll-block'
import { PollMaker } from './poll-maker'
import { ranksPeople } from './poll-rules'
import { createPoll, loadPolls, POST_WORDS } from './polls-store'

const HOUR_MS = 3_600_000

/** Over a circle's chat: a new poll, and below it the circle's newest ones. */
export function PollsPanel({ uid, chat, channelId, members, role, visible, onClose }: Places['chat tools']) {
  const [offered] = useState(() => nextDays(isoDay(new Date())))
  const [making, setMaking] = useState(true)
  const key = `wendlow:poll-draft:${uid}:${chat.id}`
  const action = useAction({ form: key, shown: visible, close: () => setMaking(false) })
  const openMaker = (isOpen: boolean) => {
    action.say(null)
    setMaking(isOpen)
  }
  // The chat may bring it before any answer comes.
  const draft = useDraft(key, EMPTY_POLL_DRAFT, 'circle_polls', () => openMaker(false))
  const gate = useTermsGate(uid)

  const { type, questions, anonymous, closeHours } = draft.value
  const question = questions[type].trim()
  const options = optionsOf(draft.value, offered)
  const names = members.map(({ name }) => name)
  const isAboutPeople = question !== '' && ranksPeople(question, names)
  const canSend = draft.ready && question !== '' && options.length >= 2 && !isAboutPeople

  const post = () => {
    const closesAt = closeHours === null ? null : new Date(Date.now() + closeHours * HOUR_MS).toISOString()
    const poll = { circleId: chat.id, channelId, question, options, anonymous, closesAt }
    const send = () => draft.save((_, id) => gate.send(() => createPoll({ ...poll, id })))
    void action.run('post', send, { failed: POST_WORDS, close: () => setMaking(false) })
  }
  return (
    <>
      <Sheet
        visible={visible}
        onClose={() => {
          // By now it was read.
          action.say(null)
          onClose()
        }}
        error={making ? action.error : null}
        foot={
          making && (
            <ButtonRow>
              <QuietButton label="Not now" disabled={action.busy !== null} onPress={() => openMaker(false)} />
              <PrintedButton
                label="Send poll"
                loading={action.busy !== null}
                disabled={!canSend || action.busy !== null}
                onPress={post}
              />
            </ButtonRow>
          )
        }
        style={styles.content}
      >
        <View style={styles.head}>
          <View style={styles.title}>
            <SheetTitle text="Polls" />
          </View>
          {!making && <QuietButton icon="add" label="New poll" onPress={() => openMaker(true)} />}
        </View>
        {making &&
          (draft.ready ? (
            <FieldsShut value={action.busy !== null}>
              <PollMaker
                draft={draft.value}
                change={draft.change}
                offered={offered}
                isAboutPeople={isAboutPeople}
                isBusy={action.busy !== null}
                onStartOver={() => {
                  action.say(null)
                  void draft.drop()
                }}
              />
            </FieldsShut>
          ) : (
            <Waiting />
          ))}
        <Polls uid={uid} circleId={chat.id} leads={canModerate(role)} making={making} />
      </Sheet>
      {gate.termsSheet}
    </>
  )
}

const FOLLOWS = ['circle_polls', 'message_hidden'] as const

type ListProps = { uid: string; circleId: string; leads: boolean; making: boolean }

function Polls({ uid, circleId, leads, making }: ListProps) {
  const load = useLoad(`polls:${uid}:${circleId}`, () => loadPolls(circleId), FOLLOWS)
  const hidden = useHidden(uid)
  const canReport = useReportTargets()?.has('poll')
  const [reporting, setReporting] = useState<string | null>(null)

  if (load.data?.state === 'missing') return <Soft text="Polls aren't available yet." />
  if (!load.data) {
    return load.failed ? <LoadError compact title="Couldn't load the polls" onRetry={load.reload} /> : <Waiting />
  }
  const polls = hidden.shown('poll', load.data.value)
  return (
    <>
      {polls.map((poll) => (
        <Gliding key={poll.id} style={styles.block}>
          <Rule />
          <PollBlock
            uid={uid}
            poll={poll}
            canClose={leads || poll.creatorId === uid}
            onClosed={load.reload}
            onReport={canReport && poll.creatorId !== uid ? () => setReporting(poll.id) : undefined}
          />
        </Gliding>
      ))}
      {polls.length === 0 && !making && <Soft text="No polls yet. Ask the circle where to meet or what to try next." />}
      <ReportButton
        targetType="poll"
        targetId={reporting ?? undefined}
        open={reporting !== null}
        onDone={() => setReporting(null)}
        onReported={() => {
          void hidden.reload()
          // The server has put its message out of sight, too.
          changed('message_hidden')
        }}
      />
    </>
  )
}

function Waiting() {
  const look = useNotebook()
  return <ActivityIndicator color={look.inkSoft} style={styles.waiting} />
}

const styles = StyleSheet.create({
  content: { gap: 16 },
  head: { minHeight: 40, flexDirection: 'row', alignItems: 'center', gap: 12 },
  title: { flex: 1 },
  block: { gap: 16 },
  waiting: { marginVertical: 16 },
})
