import { useEffect, useEffectEvent } from 'react'
import { StyleSheet, View } from 'react-native'
import { useLoad } from '@/core/data/use-load'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { Icon } from '@/ui/icon'
import { Skeleton } from '@/ui/motion/press'
import { Pressable } from '@/ui/pressable'
import { useAction } from '@/ui/screen-kit'
import { LoadError } from '@/ui/states'
import { arrivalLabel } from '../arrival-label'
import type { Paper } from '../letter-looks'
import { letterDate } from '../letter-rules'
import { type Letter, loadWords, markOpened } from '../letters-store'
import { addressLine, isMine, isPending, travelLine } from '../mailbox/mailbox-rules'
import { PaperPage, Stamp, usePaper } from '../paper-page'
import { personName } from '../pen-friends/address-book'
import { LetterActions } from './letter-actions'
import { UnsendLink } from './unsend'
import type { OpenLetter, Reader } from './use-reader'
import type { Write } from './write'

type Props = {
  uid: string
  now: Date
  letter: OpenLetter
  /** All of the person's letters. */
  letters: readonly Letter[]
  reader: Reader
  write: Write
  /** Its words are there for the first time. */
  onOpened: (id: string) => void
  /** What is hidden from the person now has changed. */
  onReported: () => void
}

/** One letter on its paper. It counts as opened once its words are there. */
export function LetterPage({ uid, now, letter, letters, reader, write, onOpened, onReported }: Props) {
  const look = useNotebook()
  const paper = usePaper(letter.stationery)
  const { id, subject, stationery, link } = letter
  const action = useAction({ form: `letter ${id}` })
  const load = useLoad(
    letter.body === undefined ? `letter words:${id}` : null,
    () => loadWords(id),
    undefined,
    `letter:${id}`,
  )
  const stored = load.data?.state === 'ready' ? load.data.value : undefined
  const body = letter.body ?? stored

  const isNew = letter.recipientId === uid && !letter.openedAt && !!body && !load.savedAt
  const open = useEffectEvent(() => {
    void markOpened(id)
    onOpened(id)
  })
  useEffect(() => {
    if (isNew) open()
  }, [isNew])

  const mine = isMine(letter, uid)
  const travels = link ? !link.arrived : isPending(letter, uid, now)
  const answered = letters.find((other) => other.id === letter.inReplyTo)
  const leave = reader.personId ? { onBack: reader.back } : { onClose: reader.back }
  return (
    <PaperPage
      stationery={stationery}
      title={addressLine(letter, uid)}
      right={
        mine && travels && body && <UnsendLink uid={uid} letter={letter} body={body} action={action} reader={reader} />
      }
      error={action.error}
      {...leave}
    >
      <View style={styles.head}>
        <View style={styles.facts}>
          <Text style={face(look, 'regular', 14, { color: paper.ink, opacity: 0.75, lineHeight: 20 })}>
            {travels ? travelLine(letter.deliverAt, now) : letterDate(letter.deliverAt)}
          </Text>
          {answered && <Answered letter={answered} uid={uid} paper={paper} onPress={() => reader.open(answered)} />}
        </View>
        <Stamp large stamp={letter.stamp} paper={paper} />
      </View>
      {!!subject && (
        <Text role="heading" aria-level={2} style={face(look, 'bold', 23, { ...styles.subject, color: paper.ink })}>
          {subject}
        </Text>
      )}
      {travels && !mine ? (
        <Text style={face(look, 'regular', 17, { color: paper.ink, lineHeight: 28 })}>
          This one has not arrived yet. It opens {arrivalLabel(letter.deliverAt, now)}.
        </Text>
      ) : (
        <>
          <Words body={body} failed={load.failed} onRetry={load.reload} paper={paper} />
          {!!body && (
            <LetterActions
              uid={uid}
              letter={letter}
              letters={letters}
              reader={reader}
              write={write}
              action={action}
              onReported={onReported}
            />
          )}
        </>
      )}
    </PaperPage>
  )
}

type WordsProps = { body: string | null | undefined; failed: boolean; onRetry: () => unknown; paper: Paper }

function Words({ body, failed, onRetry, paper }: WordsProps) {
  const look = useNotebook()
  const ink = face(look, 'regular', 17, { color: paper.ink, lineHeight: 28 })
  if (body) {
    return (
      <Text selectable style={ink}>
        {body}
      </Text>
    )
  }
  if (body === null) return <Text style={ink}>This letter isn't here any more. It may have been unsent.</Text>
  if (failed) return <LoadError compact title="Couldn't load this letter" onRetry={onRetry} />
  return (
    <View style={styles.waiting}>
      {(['100%', '94%', '97%', '60%'] as const).map((width) => (
        <Skeleton key={width} width={width} height={16} radius={6} />
      ))}
    </View>
  )
}

type AnsweredProps = { letter: Letter; uid: string; paper: Paper; onPress: () => void }

/** Which letter this one answers, and the way to it. */
function Answered({ letter, uid, paper, onPress }: AnsweredProps) {
  const look = useNotebook()
  const words =
    letter.senderId === uid
      ? `In reply to your letter of ${letterDate(letter.sentAt)}`
      : `In reply to ${personName(letter.sender)}'s letter of ${letterDate(letter.deliverAt)}`
  return (
    <Pressable
      role="link"
      hitSlop={{ top: 10, bottom: 10 }}
      onPress={onPress}
      style={({ pressed }) => [styles.answered, pressed && styles.pressed]}
    >
      <Icon name="arrow-undo-outline" size={15} color={paper.ink} />
      <Text style={face(look, 'semibold', 13.5, { ...styles.shrinks, color: paper.ink, lineHeight: 19 })}>{words}</Text>
    </Pressable>
  )
}

const styles = StyleSheet.create({
  head: { flexDirection: 'row', justifyContent: 'space-between', gap: 16, marginBottom: 18 },
  facts: { flex: 1, gap: 10 },
  subject: { lineHeight: 30, letterSpacing: -0.4, marginBottom: 12 },
  waiting: { gap: 13, paddingVertical: 6 },
  answered: { flexDirection: 'row', gap: 7 },
  shrinks: { flexShrink: 1 },
  pressed: { opacity: 0.6 },
})
