import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { chatPath } from '@/core/chat-path'
import { hasPath } from '@/core/paths'
import { success, warn } from '@/ui/haptics'
import { appear, Gliding } from '@/ui/motion-kit'
import { go, LinkText, Soft, useAction } from '@/ui/screen-kit'
import type { Pact } from '../pact'
import { type NudgeResult, nudgeWords } from '../pact-words'
import { nudgePact } from '../pacts-store'

type Props = {
  pact: Pact
  today: string
  /** Another press on the pact is being written. */
  busy: boolean
  onLeave: () => void
}

/** Below an active pact: the partner, and the way out. */
export function PactFoot({ pact, today, busy, onLeave }: Props) {
  const { title, partnerName, ready } = pact
  const { nudge, answer } = useNudge(pact, today)
  const chat = chatOf(pact)
  const startsAgain = ready && pact.run === 0 && pact.brokenOn !== null
  const isAwaited = ready && pact.others.some(({ status, awayUntil }) => status === null && awayUntil === null)
  const canNudge = pact.conversationId !== null && !startsAgain && isAwaited && (!answer || answer === 'failed')
  const words = answer && nudgeWords(answer, partnerName)
  return (
    <>
      {words && (
        <Gliding entering={appear()} aria-live="polite" style={styles.words}>
          <Soft text={words} />
        </Gliding>
      )}
      {(canNudge || chat || ready) && (
        <View style={styles.row}>
          {canNudge && (
            <LinkText
              icon="hand-right-outline"
              label={`Nudge ${partnerName}`}
              disabled={nudge.busy}
              onPress={nudge.send}
            />
          )}
          {!canNudge && chat && (
            <LinkText
              icon={startsAgain ? 'refresh' : 'chatbubble-outline'}
              label={startsAgain ? 'Start again together' : 'Open your chat'}
              spoken={
                startsAgain
                  ? `Start again together: opens your chat with ${partnerName}`
                  : `Open your chat with ${partnerName}`
              }
              onPress={() => go(chat)}
            />
          )}
          {ready && (
            <LinkText
              tone="danger"
              label="Leave"
              spoken={`Leave ${title}`}
              disabled={busy}
              onPress={onLeave}
              style={styles.leave}
            />
          )}
        </View>
      )}
    </>
  )
}

/** One a day. */
function useNudge(pact: Pact, today: string) {
  const action = useAction()
  const [told, setTold] = useState<{ day: string; answer: NudgeResult } | null>(null)
  const write = async () => {
    setTold(null)
    const answer = await nudgePact(pact.id, today)
    if (answer === 'sent') success()
    if (answer === 'failed' || answer === 'restricted') warn()
    // A server without nudges: one can still write to them.
    const chat = answer === 'missing' ? chatOf(pact) : null
    if (!chat) setTold({ day: today, answer })
    return chat
  }
  const send = () => {
    const next: { chat?: string | null } = {}
    const nudge = async () => {
      next.chat = await write()
      return true
    }
    return action.run('nudge', nudge, { feel: 'none', open: () => next.chat && go(next.chat) })
  }
  return {
    nudge: {
      busy: action.busy !== null,
      send,
    },
    answer: told?.day === today ? told.answer : null,
  }
}

/** The direct chat of the two, where the app has chats. */
const chatOf = ({ conversationId: id, partnerName: title, partnerId: peerId, partnerUsername: username }: Pact) =>
  id && hasPath('/chat/id') ? chatPath({ kind: 'dm', id, title, peerId, username }) : null

const styles = StyleSheet.create({
  words: { marginTop: 12 },
  row: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: 16, marginTop: 16 },
  leave: { marginLeft: 'auto' },
})
