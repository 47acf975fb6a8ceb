import { StyleSheet, View } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { tap } from '@/ui/haptics'
import { ListPage } from '@/ui/list-page'
import { PressableScale } from '@/ui/motion/press'
import { PageHeader, PrintedButton } from '@/ui/notebook-kit'
import { stampEmoji } from '../letter-looks'
import { envelopePreview, letterDate, replySubject } from '../letter-rules'
import type { ComingLetter, Letter, Mailbox } from '../letters-store'
import { ComingCard } from '../mailbox/cards'
import { between, isPending, nameAmong, travelLine } from '../mailbox/mailbox-rules'
import { usePaper } from '../paper-page'
import { personName } from '../pen-friends/address-book'
import type { Reader } from './use-reader'
import type { Write } from './write'

type Row = { id: string; letter: Letter } | { id: string; coming: ComingLetter }

type Props = { uid: string; now: Date; personId: string; mailbox: Mailbox; reader: Reader; write: Write }

/** Everything that went between the person and somebody else, the first letter first. */
export function Conversation({ uid, now, personId, mailbox, reader, write }: Props) {
  const name = nameAmong(mailbox, personId)
  const letters = between(mailbox.letters, uid, personId)
  const coming = mailbox.coming.filter(({ senderId }) => senderId === personId)
  const last = letters.findLast(({ senderId }) => senderId === personId)
  const rows: Row[] = [
    ...letters.map((letter) => ({ id: letter.id, letter })),
    ...coming.map((one) => ({ id: one.id, coming: one })),
  ]
  const writeTo = () => {
    reader.close()
    write({ toId: personId, toName: name, subject: replySubject(last?.subject), inReplyTo: last?.id ?? null })
  }
  return (
    <ListPage
      header={<PageHeader title={`Letters with ${name}`} onClose={reader.close} />}
      foot={<PrintedButton icon="create-outline" label={last ? 'Write back' : `Write to ${name}`} onPress={writeTo} />}
      data={rows}
      // Where the two are by now. Older letters lie above.
      initialScrollIndex={Math.max(0, rows.length - 1)}
      empty={{
        icon: 'mail-outline',
        title: 'No letters yet',
        subtitle: `Nothing has passed between you and ${name} yet. The first letter could be yours.`,
      }}
      ItemSeparatorComponent={Gap}
      renderItem={({ item }) =>
        'letter' in item ? (
          <Exchanged letter={item.letter} uid={uid} now={now} onPress={() => reader.open(item.letter)} />
        ) : (
          <ComingCard letter={item.coming} now={now} />
        )
      }
    />
  )
}

const Gap = () => <View style={styles.gap} />

type CardProps = { letter: Letter; uid: string; now: Date; onPress: () => void }

/** One's own letters stand on the right, the other's on the left. */
function Exchanged({ letter, uid, now, onPress }: CardProps) {
  const look = useNotebook()
  const paper = usePaper(letter.stationery)
  const own = letter.senderId === uid
  const isSealed = !own && !letter.openedAt
  const ink = (opacity = 1) => ({ color: paper.ink, opacity })
  const from = own ? 'from you' : `from ${personName(letter.sender)}`
  return (
    <PressableScale
      scaleTo={0.985}
      onPress={() => {
        tap()
        onPress()
      }}
      style={[
        styles.card,
        look.shadow,
        own && styles.own,
        { backgroundColor: paper.bg, borderColor: look.isNight ? look.lineStrong : paper.rule },
      ]}
    >
      <View style={styles.top}>
        <Text allowFontScaling={false} style={styles.stamp}>
          {stampEmoji(letter.stamp)}
        </Text>
        <Text numberOfLines={2} style={face(look, 'medium', 13, { ...styles.from, ...ink(0.75), lineHeight: 18 })}>
          {`${from} · ${letterDate(own ? letter.sentAt : letter.deliverAt)}`}
        </Text>
        {isSealed && (
          <View style={[styles.tag, { backgroundColor: look.amber }]}>
            <Text style={face(look, 'bold', 11, { color: look.amberInk, lineHeight: 15 })}>Unopened</Text>
          </View>
        )}
      </View>
      {!!letter.subject && (
        <Text numberOfLines={1} style={face(look, 'bold', 16, { ...ink(), lineHeight: 21 })}>
          {letter.subject}
        </Text>
      )}
      <Text numberOfLines={3} style={face(look, 'regular', 14, { ...ink(0.9), lineHeight: 20 })}>
        {isSealed ? 'Sealed. Tap to open.' : envelopePreview(letter.opening, 160)}
      </Text>
      {isPending(letter, uid, now) && (
        <Text style={face(look, 'regular', 12.5, { ...ink(0.7), lineHeight: 17 })}>
          {travelLine(letter.deliverAt, now)}
        </Text>
      )}
    </PressableScale>
  )
}

const styles = StyleSheet.create({
  gap: { height: 12 },
  card: { width: '88%', gap: 4, padding: 14, borderWidth: 1, borderRadius: 16 },
  own: { alignSelf: 'flex-end' },
  top: { flexDirection: 'row', alignItems: 'center', gap: 7 },
  stamp: { fontSize: 16, lineHeight: 21 },
  from: { flex: 1 },
  tag: { paddingHorizontal: 7, paddingVertical: 2, borderRadius: 8 },
})
