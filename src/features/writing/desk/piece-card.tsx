/*
 * Draws the cards that stand for a piece of writing in lists. OwnCard and CircleCard each turn
 * their kind of piece into a foot line, and OwnCard also into signs and a line about its readers.
 * Both hand the result to PieceCard, which settles the title and preview and opens the piece in
 * the editor on a press. Nothing is loaded or kept here, so a card follows its props alone.
 */
import { StyleSheet, View } from 'react-native'
import { face, kicker, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { moodEmoji } from '@/features/moods/mood-rules'
import { tap } from '@/ui/haptics'
import { Icon } from '@/ui/icon'
import { PressableScale } from '@/ui/motion/press'
import { go, Soft } from '@/ui/screen-kit'
import { serifFace, serifTitle } from '../look'
import type { OwnPiece } from '../pieces-store'
import {
  derivedTitle,
  isClosed,
  KINDS,
  knownKind,
  pieceDay,
  previewOf,
  readingMinutes,
  sharedWithLabel,
  VISIBILITIES,
  wordsLabel,
} from '../writing-rules'

type Props = {
  piece: Pick<OwnPiece, 'id' | 'kind' | 'title' | 'opening'>
  /** Its words aren't shown. */
  closed?: boolean
  /**
   * Icon names for the right end of the head row. They are the React keys too, so two equal ones
   * must not be passed.
   */
  signs?: string[]
  foot: string
  below?: string | null
  /**
   * Left out, the card takes its width from the container.
   */
  width?: number
}

/**
 * The heading is the trimmed title, else one derived from the opening, else the label of the kind.
 * A title of spaces counts as none.
 */
function PieceCard({ piece: { id, kind, title, opening }, closed = false, signs = [], foot, below, width }: Props) {
  const look = useNotebook()
  // The entry is destructured at once, so the stored kind goes through knownKind first: a key
  // without an entry would throw here.
  const { label, icon, serif } = KINDS[knownKind(kind)]
  const face2 = serif && serifFace
  const own = title?.trim()
  // Stays null for a closed piece, or its first words would stand in the heading although the
  // preview is held back.
  const derived = own || closed ? null : derivedTitle(opening)
  // A first line that stands as the title isn't said again below it.
  const words = opening.trimStart()
  // With the opening "The lake froze. It sang." and the derived title "The lake froze.", the
  // preview is made from " It sang.". If the words don't begin with exactly the derived title, the
  // whole opening is used.
  const preview = previewOf(derived && words.startsWith(derived) ? words.slice(derived.length) : opening)
  return (
    <PressableScale
      role="button"
      onPress={() => {
        tap()
        go(`/write?id=${id}`)
      }}
      style={[styles.card, { width, backgroundColor: look.sheet, borderColor: look.line }]}
    >
      <View style={styles.head}>
        <Icon name={icon} size={14} color={look.inkSoft} />
        <Text style={[kicker(look), styles.grows]}>{label}</Text>
        {signs.map((sign) => (
          <Icon key={sign} name={sign as typeof icon} size={14} color={look.inkSoft} />
        ))}
      </View>
      <Text numberOfLines={derived ? 2 : 1} style={[face(look, 'bold', 17, { lineHeight: 23 }), serif && serifTitle]}>
        {own || derived || label}
      </Text>
      {!closed && preview !== '' && (
        <Text numberOfLines={2} style={[face(look, 'regular', 14.5, { color: look.inkSoft, lineHeight: 21 }), face2]}>
          {preview}
        </Text>
      )}
      <Soft size={13} text={foot} />
      {below && (
        <Text numberOfLines={2} style={face(look, 'medium', 13, { color: look.inkSoft, lineHeight: 18 })}>
          {below}
        </Text>
      )}
    </PressableScale>
  )
}

export function OwnCard({ piece, isChangedHere }: { piece: OwnPiece; isChangedHere: boolean }) {
  const { visibility, mood, local_date, word_count, hard_day } = piece
  const closed = isClosed(piece)
  const emoji = moodEmoji(mood)
  const minutes = readingMinutes(word_count)
  // Parts that don't apply are false and fall out before the join. A hard day leaves only the
  // emoji and the day, and a piece of 0 words shows no count.
  const foot = [
    `${emoji ? `${emoji} ` : ''}${pieceDay(local_date)}`,
    !hard_day && word_count > 0 && wordsLabel(word_count),
    !hard_day && minutes !== null && `${minutes} min`,
  ]
  // A private piece gets no icon for its visibility, and a closed one gets the lock.
  const signs = [visibility !== 'private' && VISIBILITIES[visibility].icon, closed && 'lock-closed-outline']
  return (
    <PieceCard
      piece={piece}
      closed={closed}
      signs={signs.filter((sign) => sign !== false)}
      foot={foot.filter(Boolean).join(' · ')}
      below={isChangedHere ? 'Changed on this phone. Open it and it saves itself.' : readersOf(piece)}
    />
  )
}

/**
 * A piece that isn't published has no readers yet, whatever visibility was chosen for it. Shares
 * whose member or circle is missing add no name, and if the label comes out empty the general
 * words stand in.
 */
function readersOf({ published_at, visibility, shares }: OwnPiece): string | null {
  if (!published_at || visibility === 'private') return null
  if (visibility === 'public') return 'Public'
  return sharedWithLabel(shares.flatMap(({ member }) => member?.circle?.name ?? [])) || 'Shared with your circles'
}

export type CirclePiece = Props['piece'] & { author: string; local_date: string; mood: string | null }

/**
 * Passes no `closed`, so a piece without a title shows one derived from its opening. The fixed
 * width suits a row of cards side by side.
 */
export function CircleCard({ piece }: { piece: CirclePiece }) {
  const foot = [`by ${piece.author || 'someone'}`, pieceDay(piece.local_date), moodEmoji(piece.mood)]
  return <PieceCard piece={piece} width={240} foot={foot.filter(Boolean).join(' · ')} />
}

const styles = StyleSheet.create({
  card: { borderWidth: 1, borderRadius: 16, padding: 16, gap: 6, marginBottom: 12 },
  head: { flexDirection: 'row', alignItems: 'center', gap: 6 },
  grows: { flex: 1 },
})
