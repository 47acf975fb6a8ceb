/*
 * Shows under a piece what its being closed means, and offers to turn it into a real letter. An
 * unsent piece that names somebody is looked up in the address book, and a pen friend found there
 * gets the card for sending it after all. Any other piece of the kind letter gets the card for
 * posting it. Both cards go through `post`, which copies the piece into a new letter draft and
 * opens that, so the piece itself stays.
 */
import { StyleSheet, View } from 'react-native'
import { cutText } from '@/core/cut-text'
import { useLoad } from '@/core/data/use-load'
import { uuidv4 } from '@/core/ids'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { hasPath } from '@/core/paths'
import { keepDraft } from '@/features/letters/letter-drafts'
import { lastLook } from '@/features/letters/letter-looks'
import { MAX_SUBJECT_CHARS } from '@/features/letters/letter-rules'
import { loadAddressBook, penFriendNamed, personName } from '@/features/letters/pen-friends/address-book'
import { MIND_COPY_APPROVED } from '@/features/moods/mood-signal-rules'
import { tap } from '@/ui/haptics'
import { Icon } from '@/ui/icon'
import { PressableScale } from '@/ui/motion/press'
import { Soft } from '@/ui/screen-kit'
import type { PieceEditor } from './piece-editor'
import type { PieceState } from './piece-state'

type Props = { uid: string; editor: PieceEditor; state: PieceState; go: (path: string) => void }

/** What a piece that stays one's own says of itself, and the ways from a piece to a real letter. */
export function LetterCards({ uid, editor, state, go }: Props) {
  const { piece } = state
  // Null unless the piece is unsent and names somebody. The last part also turns false and a name
  // of spaces into null, so the lines below have one case to check.
  const unsentTo = (MIND_COPY_APPROVED && piece?.unsent && piece.unsent_to?.trim()) || null
  const book = useLoad(unsentTo && `address book:${uid}`, () => loadAddressBook(uid), ['friendships']).data
  // Stays null until the address book is ready, so the card can appear a moment after the rest.
  const penFriend = unsentTo && book?.state === 'ready' ? penFriendNamed(unsentTo, book.value.friends) : null

  // Null for `to` makes a draft without a recipient, to be picked later in the letter.
  const post = async (to: typeof penFriend) => {
    // Made here because the draft and the path that opens it need the same id.
    const id = uuidv4()
    // The last look is spread first, so that the fields below win over it. Title and body come
    // from the editor at the moment of the press, so words that aren't saved yet go along.
    const kept = await keepDraft(uid, {
      ...(await lastLook()),
      id,
      toId: to?.id ?? null,
      toName: to && personName(to),
      viaLink: false,
      subject: cutText(editor.title().trim(), MAX_SUBJECT_CHARS),
      body: editor.body(),
      inReplyTo: null,
      updatedAt: Date.now(),
    })
    // Ends here if the draft wasn't kept, or the letter page would be opened with an id that has
    // no draft behind it.
    if (kept !== 'saved') return editor.say('Could not start the letter. Try again.')
    // Saves the piece's own unsaved words on the way out. It isn't awaited, so a slow connection
    // doesn't hold up the letter.
    if (state.dirty) void editor.save({ silent: true })
    go(`/letters?draft=${id}`)
  }

  // Needs words to copy and a letters page in this app to open them on.
  const canPost = state.words > 0 && hasPath('/letters')
  return (
    <View style={styles.cards}>
      {MIND_COPY_APPROVED && piece && editor.isClosed() && <Soft size={13} text={closedWords(piece)} />}
      {canPost && penFriend && (
        <LetterCard
          title="Send it after all"
          text={`It opens as a letter to ${personName(penFriend)}, for you to post or not. This one stays here.`}
          onPress={() => void post(penFriend)}
        />
      )}
      {canPost && state.kind === 'letter' && !piece?.unsent && (
        <LetterCard
          title="Post this as a real letter"
          text="Pick the paper, a stamp and who it goes to. This piece stays here too."
          onPress={() => void post(null)}
        />
      )}
    </View>
  )
}

/**
 * Unsent is looked at before sealed, so a piece that is both gets the words for unsent. With
 * `unsent_to` as " the sea " it reads "To the sea. It won't be sent. Only you can read it.";
 * without a name the first sentence falls away.
 */
function closedWords({ unsent, unsent_to, sealed }: NonNullable<PieceState['piece']>): string {
  const to = unsent_to?.trim()
  if (unsent) return `${to ? `To ${to}. ` : ''}It won't be sent. Only you can read it.`
  return sealed ? 'Sealed. Only you can read it, and it never comes back on its own.' : 'Only you can read this.'
}

export function LetterCard({ title, text, onPress }: { title: string; text: string; onPress: () => void }) {
  const look = useNotebook()
  return (
    <PressableScale
      onPress={() => {
        tap()
        onPress()
      }}
      style={[styles.card, { backgroundColor: look.sheet, borderColor: look.line }]}
    >
      <View style={[styles.badge, { backgroundColor: look.raised }]}>
        <Icon name="mail-outline" size={18} color={look.amberText} />
      </View>
      <View style={styles.words}>
        <Text style={face(look, 'bold', 15, { lineHeight: 20 })}>{title}</Text>
        <Soft size={13} text={text} />
      </View>
      <Icon name="chevron-forward" size={16} color={look.inkSoft} />
    </PressableScale>
  )
}

const styles = StyleSheet.create({
  cards: { gap: 12 },
  card: {
    alignSelf: 'stretch',
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    borderWidth: 1,
    borderRadius: 16,
    padding: 14,
  },
  badge: { width: 38, height: 38, borderRadius: 19, alignItems: 'center', justifyContent: 'center' },
  words: { flex: 1, gap: 2 },
})
