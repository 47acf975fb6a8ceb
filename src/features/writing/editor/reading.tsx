/*
 * Lays out a piece for a reader who didn't write it: a line on its origin, the title if there is
 * one, and the words. The kind decides between serif and plain faces, and with that the size and
 * line height of the words. Below them the reader can write back by letter or report the author,
 * but both are left out in focus.
 */
import { StyleSheet, View } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { hasPath } from '@/core/paths'
import { replySubject } from '@/features/letters/letter-rules'
import { moodEmoji } from '@/features/moods/mood-rules'
import { ReportButton } from '@/features/safety/report-button'
import { go, Soft } from '@/ui/screen-kit'
import { serifFace, serifTitle } from '../look'
import type { Piece } from '../pieces-store'
import { derivedTitle, KINDS, knownKind, pieceDay } from '../writing-rules'
import { LetterCard } from './letter-cards'

/** Somebody else's piece. */
export function Reading({ piece, focus }: { piece: Piece; focus: boolean }) {
  const look = useNotebook()
  const { author, title, body, mood, user_id, local_date } = piece
  // `||` also passes over an empty display name. With neither name, the line below says 'From your
  // circles'.
  const name = author?.display_name || author?.username
  // `knownKind` comes first because a stored kind may be one that `KINDS` has no entry for.
  const { serif } = KINDS[knownKind(piece.kind)]
  // Empty parts are dropped before joining, so a piece without a mood leaves no dangling dot.
  const by = [name ? `by ${name}` : 'From your circles', pieceDay(local_date), moodEmoji(mood)].filter(Boolean)
  const writeBack = () => {
    // A title of blanks counts as none, and the subject is then derived from the words.
    const subject = replySubject(title?.trim() || derivedTitle(body))
    // Encoded because a title may hold '&' or '#', which would cut the subject short in the path.
    go(`/letters?to=${user_id}&subject=${encodeURIComponent(subject)}`)
  }
  return (
    <>
      <Soft size={13} text={by.join(' · ')} style={styles.by} />
      {!!title?.trim() && (
        <Text selectable role="heading" style={[face(look, 'bold', 23), styles.title, serif && serifTitle]}>
          {title.trim()}
        </Text>
      )}
      <Text
        selectable
        style={[face(look, 'regular', serif ? 18 : 16.5, { lineHeight: serif ? 31 : 27 }), serif && serifFace]}
      >
        {body}
      </Text>
      {!focus && (
        <View style={styles.below}>
          {hasPath('/letters') && (
            <LetterCard
              title={name ? `Write to ${name} about it` : 'Write back about it'}
              text="A letter, not a comment. It goes out with the next post."
              onPress={writeBack}
            />
          )}
          <ReportButton targetType="user" targetId={user_id} />
        </View>
      )}
    </>
  )
}

const styles = StyleSheet.create({
  by: { marginBottom: 12 },
  title: { marginBottom: 12 },
  below: { marginTop: 28, gap: 14, alignItems: 'flex-start' },
})
