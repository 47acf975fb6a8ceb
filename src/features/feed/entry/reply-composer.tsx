import { StyleSheet, View } from 'react-native'
import { useDraft } from '@/core/data/use-draft'
import { sendNewest, type Tried } from '@/features/communities/shared/send-newest'
import { Chip } from '@/ui/notebook-kit'
import { Composer, Soft, useAction } from '@/ui/screen-kit'
import { deleteReply, type SharedEntry, sendReply, type Visibility } from './entry-store'
import type { Target } from './replies'

type Props = {
  uid: string
  page: SharedEntry
  target: Target | null
  onTarget: (target: Target | null) => void
  onSent: () => Promise<unknown>
}

type Words = { text: string; visibility: Visibility; parentId: string | null }

/** Answers a page, for everybody or for its writer alone. */
export function ReplyComposer({ uid, page, target, onTarget, onSent }: Props) {
  const draft = useDraft<Words & Tried>(`wendlow:entry:draft:reply:${uid}:${page.id}`, {
    text: '',
    visibility: 'public',
    parentId: null,
  })
  const action = useAction()
  const mode = page.is_published ? (page.comment_mode ?? 'both') : 'private'
  const chosen = mode === 'both' ? draft.value.visibility : mode === 'public' ? 'public' : 'private'
  const visibility = target?.visibility ?? chosen

  const send = () => {
    let sent = draft.value
    const write = async () => {
      // Words that a try without an answer has left for everybody are withdrawn before they go to the writer alone.
      const reply = { ...draft.value, visibility, parentId: target?.id ?? null }
      const tried = await sendNewest(draft, reply, {
        send: (id, { text, visibility, parentId }: typeof reply) =>
          sendReply(id, { entryId: page.id, uid, parentId, visibility, body: text }),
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
        onTarget(null)
        return onSent()
      },
    })
  }

  const above = target ? (
    <Chip
      removes
      icon={target.visibility === 'private' ? 'lock-closed' : 'arrow-undo'}
      label={target.visibility === 'private' ? `Privately to ${target.name}` : `Replying to ${target.name}`}
      onPress={() => onTarget(null)}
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
        draft.change({ text })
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
