import { StyleSheet, View } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { ErrorLine, LinkText, Soft, useAction } from '@/ui/screen-kit'
import { PollOptions } from './poll-option'
import { COUNTS_LATER, type Poll } from './poll-rules'
import { statusOf, TAKE_BACK } from './poll-words'
import { CLOSE_WORDS, closePoll } from './polls-store'
import { usePoll } from './use-poll'

type Props = {
  uid: string
  poll: Poll
  canClose: boolean
  /** Missing where there is nothing to report. */
  onReport?: () => void
  /** Shows the polls as they stand by now. */
  onClosed: () => unknown
}

/** One poll on the list of a circle's polls. */
export function PollBlock({ uid, poll, canClose, onReport, onClosed }: Props) {
  const look = useNotebook()
  const state = usePoll(uid, poll)
  const closing = useAction({ form: `close poll ${poll.id}` })
  const { myVote, results } = state
  const open = state.open && closing.busy === null
  return (
    <View role="group" aria-label={poll.question} style={styles.block}>
      <View>
        <Text style={face(look, 'bold', 16, { lineHeight: 22 })}>{poll.question}</Text>
        <Soft size={13} text={`${poll.anonymous ? 'Anonymous' : 'Named'}, ${statusOf(poll, open)}`} />
      </View>
      <PollOptions poll={poll} state={state} isClosing={closing.busy !== null} listed />
      {open && myVote === null && <Soft size={13} text="Results show after you vote." />}
      {results && !results.shown && <Soft size={13} text={COUNTS_LATER} />}
      {open && myVote !== null && <Soft size={13} text={TAKE_BACK} />}
      <ErrorLine text={state.error ?? closing.error} />
      <View style={styles.links}>
        {open && canClose && (
          <LinkText
            label="Close poll"
            disabled={state.busy}
            onPress={() =>
              closing.run('close', () => closePoll(poll.id), { failed: CLOSE_WORDS, feel: 'none', after: onClosed })
            }
          />
        )}
        {onReport && (
          <LinkText tone="quiet" icon="flag-outline" label="Report" spoken="Report this poll" onPress={onReport} />
        )}
      </View>
    </View>
  )
}

const styles = StyleSheet.create({
  block: { gap: 8 },
  links: { flexDirection: 'row', alignItems: 'center', gap: 20 },
})
