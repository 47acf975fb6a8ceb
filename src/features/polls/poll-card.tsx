import { ActivityIndicator, StyleSheet, View } from 'react-native'
import { momentWords } from '@/core/date-words'
import { useToday } from '@/core/day/use-today'
import { face, kicker, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import type { Places } from '@/core/places'
import { Bubble } from '@/ui/chat/bubble'
import { ErrorLine, LinkText, Soft } from '@/ui/screen-kit'
import { PollOptions } from './poll-option'
import { type PollRow, pollOf } from './poll-row'
import { COUNTS_LATER, type Poll } from './poll-rules'
import { statusOf, TAKE_BACK } from './poll-words'
import { usePoll } from './use-poll'

/** A poll in its chat, in place of the message that tells of it. */
export function PollMessage({ uid, message, isLit }: Places['chat message']) {
  const look = useNotebook()
  const row = message.row.circle_polls as PollRow | null | undefined
  const question = row?.question ?? message.content.replace(/^Poll: /, '')
  return (
    <Bubble own={message.userId === uid} lit={isLit} style={styles.card}>
      <View role="group" aria-label={`Poll: ${question}`} style={styles.inside}>
        {row ? (
          <PollBody uid={uid} poll={pollOf(row)} changedAt={String(message.row.changed_at)} />
        ) : (
          // It was only just told of, and is on its way.
          <>
            <Head text="Poll" busy />
            <Question text={question} />
          </>
        )}
        <Text style={face(look, 'regular', 11, { ...styles.time, color: look.inkSoft })}>
          {momentWords(message.createdAt, useToday())}
        </Text>
      </View>
    </Bubble>
  )
}

function PollBody({ uid, poll, changedAt }: { uid: string; poll: Poll; changedAt: string }) {
  const state = usePoll(uid, poll, changedAt)
  const { open, myVote, results, resultsFailed, error } = state
  const kind = poll.anonymous ? 'Anonymous' : 'Named'
  return (
    <>
      <Head text={`Poll · ${kind} · ${statusOf(poll, open)}`} busy={state.busy} />
      <Question text={poll.question} />
      <PollOptions poll={poll} state={state} />
      {open && myVote === null && <Soft size={13} text="Tap one to vote. Results show after you vote." />}
      {results && !results.shown && <Soft size={13} text={COUNTS_LATER} />}
      {open && myVote !== null && <Soft size={13} text={TAKE_BACK} />}
      {resultsFailed && (
        <View style={styles.failed}>
          <Soft size={13} text="Couldn't load the results." />
          <LinkText label="Try again." onPress={() => void state.reload()} />
        </View>
      )}
      <ErrorLine text={error} />
    </>
  )
}

function Head({ text, busy }: { text: string; busy: boolean }) {
  const look = useNotebook()
  return (
    <View style={styles.head}>
      <Text style={[kicker(look), styles.kicker, { color: look.inkSoft }]}>{text}</Text>
      {busy && <ActivityIndicator size={12} color={look.inkSoft} />}
    </View>
  )
}

function Question({ text }: { text: string }) {
  const look = useNotebook()
  return <Text style={face(look, 'bold', 16, { lineHeight: 22 })}>{text}</Text>
}

const styles = StyleSheet.create({
  // As wide as a message may be, so that all polls are.
  card: { minWidth: 240, width: 340 },
  inside: { gap: 8, paddingTop: 3 },
  head: { flexDirection: 'row', alignItems: 'center', gap: 6, minHeight: 16 },
  kicker: { flexShrink: 1, lineHeight: 16 },
  failed: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', columnGap: 6 },
  time: { alignSelf: 'flex-end', lineHeight: 15 },
})
