import { StyleSheet, View } from 'react-native'
import { within } from '@/core/cut-text'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { success, warn } from '@/ui/haptics'
import { Gliding, rise, toast } from '@/ui/motion-kit'
import { Card, QuietButton } from '@/ui/notebook-kit'
import { ErrorLine, SectionLabel, Soft, useAction } from '@/ui/screen-kit'
import { problemIn, RESTRICTED_WORDS } from './pact-words'
import { answerInvite, type PactInvite } from './pacts-store'
import type { PactsPage } from './use-pacts'

/** What others ask the person to keep with them. */
export function PactInvites({ page }: { page: PactsPage }) {
  const answers = useAnswers(page)
  if (page.invites.length === 0) return null
  return (
    <>
      <SectionLabel text="Asked to keep a pact" />
      {page.invites.map((invite, place) => (
        <Gliding key={invite.id} entering={rise(place)}>
          <Card>
            <InviteWords invite={invite} />
            <Soft
              size={13}
              text="Every day you both do it counts. A day either of you misses resets it. A day you skip and say so, or are away, does not."
              style={styles.rule}
            />
            <AnswerButtons invite={invite} answers={answers} />
          </Card>
        </Gliding>
      ))}
    </>
  )
}

/** Answers asks, one at a time. */
export function useAnswers({ today, drop }: PactsPage) {
  const action = useAction()
  const answer = ({ id }: PactInvite, yes: boolean) => {
    const write = async () => {
      const result = await answerInvite(id, yes, today)
      if (result.ok) {
        if (yes) success()
      } else if (result.why === 'gone' || result.why === 'full') {
        // Its card goes, and can't say why.
        warn()
        toast.show({ text: 'This ask is no longer open.' })
      } else return problemIn(result, { restricted: RESTRICTED_WORDS })
      return null
    }
    return action.run(`${id} ${yes}`, write, { feel: 'none', after: () => drop(id) })
  }
  return { action, answer }
}

type PartProps = { invite: PactInvite; answers: ReturnType<typeof useAnswers> }

export function InviteWords({ invite }: Pick<PartProps, 'invite'>) {
  const look = useNotebook()
  return (
    <>
      <Soft size={13} text={`${within(invite.fromName)} asked you`} />
      <Text numberOfLines={2} style={face(look, 'bold', 17, { lineHeight: 22, letterSpacing: -0.2 })}>
        {invite.title}
      </Text>
      <Text numberOfLines={3} style={face(look, 'regular', 14, { lineHeight: 20, color: look.inkSoft })}>
        {invite.action}
      </Text>
    </>
  )
}

export function AnswerButtons({ invite, answers: { action, answer } }: PartProps) {
  const { busy, error, errorAt } = action
  return (
    <>
      <ErrorLine text={errorAt?.startsWith(invite.id) ? error : null} />
      <View style={styles.buttons}>
        <QuietButton
          icon="checkmark"
          label="Accept"
          loading={busy === `${invite.id} true`}
          disabled={busy !== null}
          onPress={() => answer(invite, true)}
        />
        <QuietButton
          label="Not now"
          loading={busy === `${invite.id} false`}
          disabled={busy !== null}
          onPress={() => answer(invite, false)}
        />
      </View>
    </>
  )
}

const styles = StyleSheet.create({
  rule: { marginTop: 8 },
  buttons: { flexDirection: 'row', flexWrap: 'wrap', gap: 8, marginTop: 12 },
})
