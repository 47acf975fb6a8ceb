import { StyleSheet, View } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { ReportButton } from '@/features/safety/report-button'
import { useReportTargets } from '@/features/safety/use-report-targets'
import { toast } from '@/ui/motion-kit'
import { PrintedButton, QuietButton } from '@/ui/notebook-kit'
import type { Action } from '@/ui/screen-kit'
import { shareLetterLink } from '../letter-links'
import { replySubject } from '../letter-rules'
import { keepLinkLetter, type Letter } from '../letters-store'
import { between, isMine, isToSelf, otherOf, toWhom } from '../mailbox/mailbox-rules'
import { usePaper } from '../paper-page'
import { personName } from '../pen-friends/address-book'
import type { OpenLetter, Reader } from './use-reader'
import type { Write } from './write'

const KEEP_WORDS = {
  taken: 'Someone else already kept this letter in their mailbox.',
  otherwise: 'Could not keep it. Check your connection and try again.',
}

type Props = {
  uid: string
  letter: OpenLetter
  letters: readonly Letter[]
  reader: Reader
  write: Write
  action: Action
  onReported: () => void
}

/** What one can do with a letter that one has read. */
export function LetterActions({ uid, letter, letters, reader, write, action, onReported }: Props) {
  const reportable = useReportTargets()
  const { link, shareToken, senderId, subject, id } = letter
  const mine = isMine(letter, uid)
  const isForMe = letter.recipientId === uid && !isToSelf(letter)
  const sender = personName(letter.sender)
  const other = otherOf(letter, uid)
  const together = other && (mine || isForMe) && !reader.personId ? between(letters, uid, other).length : 0

  const writeBack = () => {
    reader.close()
    write({ toId: senderId, toName: sender, subject: replySubject(subject), inReplyTo: id })
  }
  return (
    <View style={styles.actions}>
      {link && !mine && <Keep uid={uid} letter={letter} token={link.token} reader={reader} action={action} />}
      {isForMe && !link && <PrintedButton icon="arrow-undo-outline" label="Write back" onPress={writeBack} />}
      {mine && shareToken && (
        <QuietButton
          icon="link-outline"
          label="Share the link again"
          onPress={() => void shareLetterLink(shareToken)}
        />
      )}
      {other && together > 1 && (
        <QuietButton
          label={`All ${together} letters with ${mine ? toWhom(letter) : sender}`}
          onPress={() => reader.openPerson(other)}
        />
      )}
      {!mine && !isToSelf(letter) && reportable?.has('letter') && (
        <ReportButton
          targetType="letter"
          targetId={id}
          label="Report this letter"
          onReported={() => {
            reader.close()
            onReported()
          }}
        />
      )}
    </View>
  )
}

type KeepProps = { uid: string; letter: OpenLetter; token: string; reader: Reader; action: Action }

/** Puts a letter that came by a link among one's own. */
function Keep({ uid, letter, token, reader, action }: KeepProps) {
  const look = useNotebook()
  const { ink } = usePaper(letter.stationery)
  const keep = async () => {
    const isKept = await action.run('keep', () => keepLinkLetter(token), {
      failed: KEEP_WORDS,
      // Where it is read still, it goes on as one's own.
      close: () => reader.open({ ...letter, link: undefined, recipientId: uid, openedAt: new Date().toISOString() }),
    })
    if (isKept) toast.show({ text: 'Kept. It is in your mailbox now.' })
  }
  return (
    <>
      <PrintedButton
        icon="mail-open-outline"
        label="Keep it in my mailbox"
        loading={action.busy === 'keep'}
        onPress={() => void keep()}
      />
      <Text style={face(look, 'regular', 13, { color: ink, opacity: 0.75, lineHeight: 18 })}>
        Keeping it puts it with your letters so you can write back. {personName(letter.sender)} will see it reached you.
      </Text>
    </>
  )
}

const styles = StyleSheet.create({ actions: { alignItems: 'flex-start', gap: 12, marginTop: 28 } })
