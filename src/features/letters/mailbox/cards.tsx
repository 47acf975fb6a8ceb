/*
 * Draws the cards a mailbox row can show: a letter already opened or posted, a sealed one, one
 * still coming, and a draft. Three of them pass their words and look to one shared paper card,
 * while the sealed letter goes to an envelope instead. The wording comes from the rules next door,
 * which take the reader's id and the current time as arguments, so nothing here reads a clock. No
 * card keeps state: a press is handed back to the caller, and throwing a draft away first passes
 * through a dialog.
 */
import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { showDialog } from '@/platform/dialog'
import { tap } from '@/ui/haptics'
import { Icon } from '@/ui/icon'
import { PressableScale } from '@/ui/motion/press'
import { Pressable } from '@/ui/pressable'
import { Envelope } from '../envelope'
import type { LetterDraft } from '../letter-drafts'
import { type LetterLook, stampEmoji } from '../letter-looks'
import { envelopePreview } from '../letter-rules'
import type { ComingLetter, Letter } from '../letters-store'
import { Stamp, usePaper } from '../paper-page'
import { personName } from '../pen-friends/address-book'
import { addressLine, editedLine, isToSelf, metaLine, sealedLine, travelLine } from './mailbox-rules'

/**
 * The look needs no conversion, because a posted letter, a coming one and a draft each carry their
 * own stationery and stamp and are passed in whole.
 */
type PaperProps = {
  look: LetterLook
  address: string
  title?: string | null
  preview?: string
  meta: string
  /** Nothing has come yet. */
  dashed?: boolean
  /** Without it the card is only read. */
  onPress?: () => void
  /** A button of its own at the card's end. */
  beside?: ReactNode
}

/** A letter on its own paper, as a row of the mailbox. */
function PaperCard({ look: letter, address, title, preview, meta, dashed, onPress, beside }: PaperProps) {
  const look = useNotebook()
  const paper = usePaper(letter.stationery)
  // Fainter lines keep the paper's ink and lower its opacity, so they suit whichever stationery
  // was chosen; called bare, it gives the full ink.
  const ink = (opacity = 1) => ({ color: paper.ink, opacity })
  // The button at the end is a sibling of the pressable card, not its child, so pressing it does
  // not also open the card. It comes after the card in order to lie on top of it.
  return (
    <View>
      <PressableScale
        scaleTo={0.985}
        disabled={!onPress}
        onPress={() => {
          // The haptic comes before the handler. A card without a handler is disabled above, so it
          // gives no tap that leads nowhere.
          tap()
          onPress?.()
        }}
        style={[
          styles.card,
          !dashed && look.shadow,
          { backgroundColor: paper.bg, borderColor: dashed || look.isNight ? look.lineStrong : paper.rule },
          dashed && styles.dashed,
        ]}
      >
        <Stamp stamp={letter.stamp} paper={paper} />
        <View style={styles.words}>
          <Text
            numberOfLines={1}
            style={face(look, 'medium', 13, { ...ink(0.75), lineHeight: 18, marginRight: beside ? 30 : 0 })}
          >
            {address}
          </Text>
          {!!title && (
            <Text numberOfLines={1} style={face(look, 'bold', 16, { ...ink(), lineHeight: 21 })}>
              {title}
            </Text>
          )}
          {!!preview && (
            <Text numberOfLines={2} style={face(look, 'regular', 14, { ...ink(0.9), lineHeight: 20 })}>
              {preview}
            </Text>
          )}
          <Text style={face(look, 'regular', 12.5, { ...ink(0.7), lineHeight: 17, marginTop: 3 })}>{meta}</Text>
        </View>
      </PressableScale>
      {beside}
    </View>
  )
}

/**
 * Shared by the opened and the sealed card, which lets the row view pick either component and hand
 * it the same props.
 */
type CardProps = { letter: Letter; uid: string; now: Date; onPress: () => void }

/** A letter that was opened, or that the person has posted. */
export const LetterCard = ({ letter, uid, now, onPress }: CardProps) => (
  <PaperCard
    look={letter}
    address={addressLine(letter, uid)}
    title={letter.subject}
    preview={envelopePreview(letter.opening)}
    meta={metaLine(letter, uid, now)}
    onPress={onPress}
  />
)

/** A letter that waits to be opened. */
export function SealedLetter({ letter, uid, now, onPress }: CardProps) {
  const paper = usePaper(letter.stationery)
  // The seal shows the first character of this name in upper case, so a letter to oneself gets "Y"
  // and one from "ann" gets "A". Spreading the string splits it by code point, which keeps an
  // emoji at the start whole where an index would cut it in half. A name of nothing but spaces
  // leaves no first character and falls back to "?".
  const name = isToSelf(letter) ? 'you' : personName(letter.sender)
  return (
    <Envelope
      paper={paper}
      stamp={stampEmoji(letter.stamp)}
      seal={[...name.trim()][0]?.toUpperCase() ?? '?'}
      from={addressLine(letter, uid)}
      subject={letter.subject}
      line="Sealed. Open it when you are ready."
      meta={sealedLine(letter, now)}
      onPress={onPress}
    />
  )
}

/** A letter of which nobody knows yet what it says. */
export const ComingCard = ({ letter, now, onPress }: { letter: ComingLetter; now: Date; onPress?: () => void }) => (
  <PaperCard
    dashed
    look={letter}
    address={`from ${personName(letter.sender)}`}
    title="A letter is on its way"
    meta={travelLine(letter.deliverAt, now)}
    onPress={onPress}
  />
)

type DraftProps = { draft: LetterDraft; now: Date; onPress: () => void; onThrowAway: () => void }

export function DraftCard({ draft, now, onPress, onThrowAway }: DraftProps) {
  const { ink } = usePaper(draft.stationery)
  const { viaLink, toId, toName, subject, body } = draft
  // A link wins over a chosen person: with both set, the draft reads "by link". An id without a
  // name still counts as addressed and reads "to someone".
  const address = viaLink ? 'by link' : toId ? `to ${toName || 'someone'}` : 'not addressed yet'
  // Nothing is deleted here. The caller's handler runs from the destructive button alone, so
  // keeping the draft needs no handler at all.
  const ask = () => {
    tap()
    showDialog({
      title: 'Throw this draft away?',
      message: 'It is only on this phone, so it will be gone.',
      buttons: [
        { text: 'Keep it', style: 'cancel' },
        { text: 'Throw away', style: 'destructive', onPress: onThrowAway },
      ],
    })
  }
  return (
    <PaperCard
      look={draft}
      address={address}
      title={subject.trim()}
      preview={body.trim() ? envelopePreview(body) : 'No words yet.'}
      meta={editedLine(draft, now)}
      onPress={onPress}
      beside={
        <Pressable
          role="button"
          aria-label={`Throw this draft away, ${address}`}
          hitSlop={6}
          onPress={ask}
          style={({ pressed }) => [styles.trash, pressed && styles.pressed]}
        >
          <Icon name="trash-outline" size={18} color={ink} />
        </Pressable>
      }
    />
  )
}

/**
 * The trash button reaches 42 points in from the right edge (6 offset plus 36 width). The address
 * line ends 45 points in (1 border, 14 padding, 30 margin when there is a button), so a long
 * address is cut off before it runs under the icon. Change these numbers together.
 */
const styles = StyleSheet.create({
  card: { flexDirection: 'row', gap: 14, padding: 14, borderWidth: 1, borderRadius: 16 },
  dashed: { borderStyle: 'dashed' },
  words: { flex: 1, gap: 2 },
  trash: {
    position: 'absolute',
    top: 6,
    right: 6,
    width: 36,
    height: 36,
    alignItems: 'center',
    justifyContent: 'center',
  },
  pressed: { opacity: 0.5 },
})
