import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { naming } from '@/core/cut-text'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { ReportLink } from '@/features/safety/report-link'
import { Avatar } from '@/ui/avatar'
import { Icon } from '@/ui/icon'
import { Card } from '@/ui/notebook-kit'
import { Pressable } from '@/ui/pressable'
import { opening } from '@/ui/screen/open-path'
import { ErrorLine, LinkText, SectionLabel, Soft, useAction } from '@/ui/screen-kit'
import { deleteReply, type EntryReply, modeOf, publicReplies, type SharedEntry, type Visibility } from './entry-store'

/** Whom one answers, and who will read it. */
export type Target = { id: string; name: string; visibility: Visibility }

type Props = {
  uid: string
  page: SharedEntry
  onReply: (target: Target) => void
  onChanged: () => Promise<unknown>
  onReported: () => unknown
}

/** What others answered: first what everybody reads, then notes between the writer and one reader. */
export function EntryReplies({ uid, page, onReply, onChanged, onReported }: Props) {
  const isMine = page.user_id === uid
  const mode = modeOf(page)
  const { replies } = page
  const open = publicReplies(page)
  const notes = replies.filter(({ parent_id, visibility }) => !parent_id && visibility === 'private')
  const thread = (top: EntryReply) => (
    <View key={top.id}>
      <ReplyCard
        uid={uid}
        reply={top}
        onReply={mode === 'off' ? undefined : onReply}
        onChanged={onChanged}
        onReported={onReported}
      />
      {replies
        .filter(({ parent_id }) => parent_id === top.id)
        .map((reply) => (
          <View key={reply.id} style={styles.answer}>
            <ReplyCard uid={uid} reply={reply} onChanged={onChanged} onReported={onReported} />
          </View>
        ))}
    </View>
  )
  return (
    <>
      {(page.is_published || !isMine) && (
        <>
          <SectionLabel text="Replies" right={open?.length ? String(open.length) : undefined} />
          {mode === 'off' && <Soft text="The writer has turned replies off for this entry." style={styles.line} />}
          {mode === 'private' && (
            <Soft text="The writer is only taking private notes on this entry." style={styles.line} />
          )}
          {open?.length === 0 && <Soft text="No replies yet. Be the first to write one." style={styles.line} />}
          {open?.map(thread)}
        </>
      )}
      {notes.length > 0 && (
        <>
          <SectionLabel text="Private notes" right={String(notes.length)} />
          <Soft
            text={
              isMine
                ? 'Quiet notes sent only to you. Nobody else can see these.'
                : 'Only you and the writer can see these.'
            }
            style={styles.line}
          />
          {notes.map(thread)}
        </>
      )}
    </>
  )
}

type CardProps = Pick<Props, 'uid' | 'onChanged' | 'onReported'> & {
  reply: EntryReply
  onReply?: Props['onReply']
}

function ReplyCard({ uid, reply, onReply, onChanged, onReported }: CardProps) {
  const look = useNotebook()
  const action = useAction()
  const [asks, setAsks] = useState(false)
  const { author, visibility } = reply
  const name = author?.display_name || author?.username || 'Someone'
  const open = author ? opening(`/u/${author.username}`) : undefined
  const isPrivate = visibility === 'private'
  const isMine = reply.author_id === uid
  return (
    <Card style={isPrivate && { borderLeftWidth: 3, borderLeftColor: look.amber }}>
      <View style={styles.head}>
        <Avatar url={author?.avatar_url} mark={author?.avatar_mark} name={name} size={36} onPress={open} />
        <View style={styles.fill}>
          <Text numberOfLines={1} style={face(look, 'semibold', 14.5, { lineHeight: 20 })}>
            {name}
          </Text>
          <Text numberOfLines={1} style={face(look, 'regular', 12.5, { lineHeight: 17, color: look.inkSoft })}>
            {`@${author?.username ?? 'someone'}`}
          </Text>
        </View>
        {isPrivate && <Icon name="lock-closed" size={13} color={look.inkSoft} />}
        {isMine && !asks && (
          <Pressable
            role="button"
            aria-label={naming('Delete this reply', reply.body)}
            hitSlop={12}
            onPress={() => setAsks(true)}
          >
            <Icon name="trash-outline" size={16} color={look.inkSoft} />
          </Pressable>
        )}
      </View>
      <Text selectable style={face(look, 'regular', 15, { lineHeight: 22, marginTop: 8 })}>
        {reply.body}
      </Text>
      {asks ? (
        <View style={styles.row}>
          <Soft text="Delete this reply?" />
          <LinkText tone="quiet" label="Cancel" disabled={action.busy !== null} onPress={() => setAsks(false)} />
          <LinkText
            label="Delete"
            disabled={action.busy !== null}
            onPress={() =>
              void action.run('delete', () => deleteReply(reply.id), {
                failed: "That didn't delete. Try again.",
                feel: 'tap',
                after: onChanged,
              })
            }
          />
        </View>
      ) : (
        <View style={styles.row}>
          {onReply && (
            <LinkText
              label="Reply"
              spoken={`Reply to ${name}`}
              onPress={() => onReply({ id: reply.id, name, visibility })}
            />
          )}
          {!isMine && <ReportLink type="comment" id={reply.id} name={name} onReported={onReported} />}
        </View>
      )}
      <ErrorLine text={action.error} />
    </Card>
  )
}

const styles = StyleSheet.create({
  line: { marginBottom: 12 },
  answer: { marginLeft: 24 },
  head: { flexDirection: 'row', alignItems: 'center', gap: 10 },
  fill: { flex: 1 },
  row: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: 16, marginTop: 8 },
})
