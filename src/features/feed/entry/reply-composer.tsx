import { StyleSheet, View } from 'react-native'
import { failed } from '@/core/data/answer'
import { useComposer } from '@/features/communities/shared/use-composer'
import { FieldsShut } from '@/ui/fields-shut'
import { Chip } from '@/ui/notebook-kit'
import { Composer, Soft } from '@/ui/screen-kit'
import { modeOf, type SharedEntry, sendReply, type Visibility } from './entry-store'
import type { Target } from './replies'

type Words = { text: string; visibility: Visibility; target: Target | null }

const GONE = "This isn't here any more. Your words are still here."

const INITIAL: Words = { text: '', visibility: 'public', target: null }

/** A private note stays one where the writer takes none any more: it is refused, and not shown to everybody. */
function readerOf(page: SharedEntry, { text, target, visibility }: Words): Visibility {
  const mode = modeOf(page)
  if (target) return target.visibility
  if (mode === 'public') return text.trim() ? visibility : 'public'
  return mode === 'both' ? visibility : 'private'
}

/** On one's own page a private note would go to oneself. Words that were begun as one go to everybody only when that is chosen. */
const choosesReader = (page: SharedEntry, uid: string, words: Words) =>
  modeOf(page) === 'both'
    ? page.user_id !== uid || words.visibility === 'private'
    : modeOf(page) === 'public' && readerOf(page, words) === 'private'

export const replyKey = (uid: string, entry: string) => `wendlow:entry:draft:reply:${uid}:${entry}`

/** One's answer to a page. It keeps whom it answers: what was meant for one person must never go to everybody. */
export const useReply = (uid: string, entryId: string, page: SharedEntry | null) =>
  useComposer({
    uid,
    table: 'entry_comments',
    key: replyKey(uid, entryId),
    initial: INITIAL,
    standsByList: true,
    takenBack: 'as your new words are for other readers',
    // Whoever adds a word to what they said in private means it for the same person.
    goesOn: ({ visibility, target }) => ({ visibility, target: target?.visibility === 'private' ? target : null }),
    failed: {
      'reply:off': 'The writer has turned replies off for this entry.',
      'reply:gone': GONE,
      // Nobody answers a page that they can't read, such as one that is private again.
      'row-level security': GONE,
      'reply:public_only': 'The writer only takes public replies on this entry.',
      otherwise: "That didn't post. Your words are still here. Try again.",
    },
    send: async (id, words) => {
      if (!page) return failed('gone')
      const { text, target } = words
      return sendReply(id, {
        entryId,
        uid,
        parentId: target?.id ?? null,
        visibility: readerOf(page, words),
        body: text,
      })
    },
  })

type Props = {
  uid: string
  page: SharedEntry
  composer: ReturnType<typeof useReply>
}

/** Answers a page, for everybody or for its writer alone. */
export function ReplyComposer({ uid, page, composer }: Props) {
  const { words, change } = composer
  const { target } = words
  const mode = modeOf(page)
  const visibility = readerOf(page, words)
  /** These words stay private, also where the note that they answer is gone. */
  const isBegunInPrivate = target?.visibility === 'private' && words.text.trim() !== ''

  const above = target ? (
    <Chip
      removes
      icon={target.visibility === 'private' ? 'lock-closed' : 'arrow-undo'}
      label={target.visibility === 'private' ? `Privately to ${target.name}` : `Replying to ${target.name}`}
      onPress={() => change({ target: null, ...(isBegunInPrivate && { visibility: 'private' }) })}
    />
  ) : choosesReader(page, uid, words) ? (
    <>
      <Chip
        icon="chatbubbles-outline"
        label="Public reply"
        selected={visibility === 'public'}
        onPress={() => change({ visibility: 'public' })}
      />
      <Chip
        icon="lock-closed-outline"
        label="Private note"
        selected={visibility === 'private'}
        onPress={() => change({ visibility: 'private' })}
      />
    </>
  ) : (
    <Soft
      text={mode === 'private' ? 'The writer only takes private notes on this entry.' : 'Replies here are public.'}
    />
  )
  return (
    <>
      <Composer
        value={words.text}
        input={composer.input}
        // Who reads it is settled with the words, also where the page is shared with everybody meanwhile.
        onChangeText={(text) => change(target ? { text } : { text, visibility })}
        placeholder={
          target
            ? `Reply to ${target.name}…`
            : visibility === 'private'
              ? 'Write a note only they will see…'
              : 'Reply publicly…'
        }
        maxLength={4000}
        sending={composer.sending}
        error={composer.error}
        above={
          <FieldsShut value={composer.sending}>
            <View style={styles.above}>{above}</View>
          </FieldsShut>
        }
        onSend={() => void composer.send()}
      />
      {composer.termsSheet}
    </>
  )
}

const styles = StyleSheet.create({ above: { flexDirection: 'row', flexWrap: 'wrap', gap: 8 } })
