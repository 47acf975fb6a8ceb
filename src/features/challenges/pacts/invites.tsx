import { StyleSheet, View } from 'react-native'
import { within } from '@/core/cut-text'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { success, warn } from '@/ui/haptics'
import { Gliding, rise, toast } from '@/ui/motion-kit'
import { Card, QuietButton } from '@/ui/notebook-kit'
import { RowError, SectionLabel, Soft, useAction } from '@/ui/screen-kit'
import { StillRows } from '@/ui/still-rows'
import { problemIn, RESTRICTED_WORDS } from './pact-words'
import { answerInvite, type PactInvite } from './pacts-store'
import type { PactsPage } from './use-pacts'

/** What others ask the person to keep with them. */
export function PactInvites({ page }: { page: PactsPage }) {
  return (
    <StillRows>
      {page.invites.length > 0 && <SectionLabel key="label" text="Asked to keep a pact" />}
      {page.invites.map((invite, place) => (
        <Gliding key={invite.id} entering={rise(place)}>
          <Card>
            <InviteWords invite={invite} />
            <Soft
              size={13}
              text="Every day you both do it counts. A day either of you misses resets it. A day you skip and say so, or are away, does not."
              style={styles.rule}
            />
            <AnswerButtons invite={invite} page={page} />
          </Card>
        </Gliding>
      ))}
    </StillRows>
  )
}

export function InviteWords({ invite }: { invite: PactInvite }) {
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

type ButtonsProps = { invite: PactInvite; page: PactsPage }

export function AnswerButtons({ invite: { id }, page: { today, drop, reload } }: ButtonsProps) {
  // Each ask has its own: several are answered one right after another.
  const { busy, error, run } = useAction({ form: `pact ask ${id}` })
  const answer = (yes: boolean) => {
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
    const after = () => {
      drop(id)
      // Whoever has come back meanwhile finds the ask open until then.
      return reload()
    }
    return run(yes ? 'yes' : 'no', write, { feel: 'none', after })
  }
  return (
    <>
      <View style={styles.buttons}>
        <QuietButton
          icon="checkmark"
          label="Accept"
          loading={busy === 'yes'}
          disabled={busy !== null}
          onPress={() => answer(true)}
        />
        <QuietButton label="Not now" loading={busy === 'no'} disabled={busy !== null} onPress={() => answer(false)} />
      </View>
      <RowError text={error} />
    </>
  )
}

const styles = StyleSheet.create({
  rule: { marginTop: 8 },
  buttons: { flexDirection: 'row', flexWrap: 'wrap', gap: 8, marginTop: 12 },
})
