import { StyleSheet, View } from 'react-native'
import { useDraft } from '@/core/data/use-draft'
import { sendNewest, type Tried } from '@/features/communities/shared/send-newest'
import { useArrival } from '@/features/communities/shared/use-arrival'
import { Chip } from '@/ui/notebook-kit'
import { Composer, Soft, useAction } from '@/ui/screen-kit'
import { deleteReply, type SharedEntry, sendReply, type Visibility } from './entry-store'
import type { Target } from './replies'

type Words = { text: string; visibility: Visibility; target: Target | null }

/** One's answer to a page. It keeps whom it answers: what was meant for one person must never go to everybody. */
export const useReply = (uid: string, entryId: string) =>
  useDraft<Words & Tried>(`wendlow:entry:draft:reply:${uid}:${entryId}`, {
    text: '',
    visibility: 'public',
    target: null,
  })

type Props = {
  uid: string
  page: SharedEntry
  draft: ReturnType<typeof useReply>
  onSent: () => Promise<unknown>
}

/** Answers a page, for everybody or for its writer alone. */
export function ReplyComposer({ uid, page, draft, onSent }: Props) {
  const { target } = draft.value
  const action = useAction()
  const mode = page.is_published ? (page.comment_mode ?? 'both') : 'private'
  const chosen = mode === 'both' ? draft.value.visibility : mode === 'public' ? 'public' : 'private'
  const visibility = target?.visibility ?? chosen
  const reply = { ...draft.value, visibility }
  useArrival<Words>('entry_comments', draft, reply, draft.ready && action.busy === null && !action.error)

  const send = () => {
    let sent = draft.value
    const write = async () => {
      // Words that a try without an answer has left for everybody are withdrawn before they go to the writer alone.
      const tried = await sendNewest(draft, reply, {
        send: (id, { text, visibility, target }: typeof reply) =>
          sendReply(id, { entryId: page.id, uid, parentId: target?.id ?? null, visibility, body: text }),
        withdraw: deleteReply,
      })
      sent = tried.sent
      return tried.answer
    }
    void action.run('send', write, {
      failed: {
        'reply:off': 'The writer has turned replies off for this entry.',
        'reply:gone': "This isn't here any more. Your words are still here.",
        'reply:public_only': 'The writer only takes public replies on this entry.',
        otherwise: "That didn't post. Your words are still here. Try again.",
      },
      after: async () => {
        await draft.drop(sent)
        return onSent()
      },
    })
  }

  const above = target ? (
    <Chip
      removes
      icon={target.visibility === 'private' ? 'lock-closed' : 'arrow-undo'}
      label={target.visibility === 'private' ? `Privately to ${target.name}` : `Replying to ${target.name}`}
      onPress={() => draft.change({ target: null })}
    />
  ) : mode === 'both' ? (
    <>
      <Chip
        icon="chatbubbles-outline"
        label="Public reply"
        selected={chosen === 'public'}
        onPress={() => draft.change({ visibility: 'public' })}
      />
      <Chip
        icon="lock-closed-outline"
        label="Private note"
        selected={chosen === 'private'}
        onPress={() => draft.change({ visibility: 'private' })}
      />
    </>
  ) : (
    <Soft
      text={mode === 'private' ? 'The writer only takes private notes on this entry.' : 'Replies here are public.'}
    />
  )
  return (
    <Composer
      value={draft.value.text}
      onChangeText={(text) => {
        action.say(null)
        // Who reads it is settled with the words, also where the page is shared with everybody meanwhile.
        draft.change(target ? { text } : { text, visibility: chosen })
      }}
      placeholder={
        target
          ? `Reply to ${target.name}…`
          : visibility === 'private'
            ? 'Write a note only they will see…'
            : 'Reply publicly…'
      }
      maxLength={4000}
      sending={action.busy !== null}
      error={action.error}
      above={<View style={styles.above}>{above}</View>}
      onSend={send}
    />
  )
}

const styles = StyleSheet.create({ above: { flexDirection: 'row', flexWrap: 'wrap', gap: 8 } })
