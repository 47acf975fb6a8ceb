import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { naming } from '@/core/cut-text'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { AuthorLine } from '@/features/communities/shared/author-line'
import { ReportButton } from '@/features/safety/report-button'
import { useHidden } from '@/features/safety/use-hidden'
import { Icon } from '@/ui/icon'
import { Card } from '@/ui/notebook-kit'
import { Pressable } from '@/ui/pressable'
import { ErrorLine, LinkText, SectionLabel, Soft, useAction } from '@/ui/screen-kit'
import { deleteReply, type ThoughtReply } from './thoughts-store'

type Props = {
  uid: string
  /** The thought is the reader's own: they learn how many there are. */
  mine: boolean
  replies: ThoughtReply[]
  onChanged: () => Promise<unknown>
}

/** What others answered to a thought, the oldest first. */
export function ThoughtReplies({ uid, mine, replies: told, onChanged }: Props) {
  const hidden = useHidden(uid)
  const replies = hidden.shown('thought_comment', told)
  return (
    <>
      <SectionLabel text="Replies" right={mine && replies.length > 0 ? String(replies.length) : undefined} />
      {replies.length === 0 && <Soft text="No replies yet. Be the first to write one." />}
      {replies.map((reply) => (
        <ReplyCard key={reply.id} reply={reply} onChanged={onChanged} onReported={() => void hidden.reload()} />
      ))}
    </>
  )
}

type CardProps = Pick<Props, 'onChanged'> & { reply: ThoughtReply; onReported: () => void }

function ReplyCard({ reply, onChanged, onReported }: CardProps) {
  const look = useNotebook()
  const action = useAction()
  const [asks, setAsks] = useState(false)
  const [reports, setReports] = useState(false)
  const { id, user_id, username, display_name, avatar_url, avatar_mark, mine } = reply
  const author =
    user_id && username ? { id: user_id, username, display_name: display_name ?? '', avatar_url, avatar_mark } : null
  return (
    <Card>
      <AuthorLine
        size={36}
        item={{ is_anonymous: reply.is_anonymous, mine, author }}
        facts={[]}
        end={
          asks ? null : (
            <Pressable
              role="button"
              aria-label={naming(mine ? 'Delete this reply' : 'Report this reply', reply.body)}
              hitSlop={12}
              onPress={() => (mine ? setAsks(true) : setReports(true))}
            >
              <Icon name={mine ? 'trash-outline' : 'flag-outline'} size={16} color={look.inkSoft} />
            </Pressable>
          )
        }
      />
      <Text selectable style={face(look, 'regular', 15, { lineHeight: 22 })}>
        {reply.body}
      </Text>
      {asks && (
        <View style={styles.row}>
          <Soft text="Delete this reply?" />
          <LinkText tone="quiet" label="Cancel" disabled={action.busy !== null} onPress={() => setAsks(false)} />
          <LinkText
            tone="danger"
            label="Delete"
            disabled={action.busy !== null}
            onPress={() =>
              void action.run('delete', () => deleteReply(id), {
                failed: "That didn't delete. Try again.",
                feel: 'tap',
                after: onChanged,
              })
            }
          />
        </View>
      )}
      {!mine && (
        <ReportButton
          targetType="thought_comment"
          targetId={id}
          open={reports}
          onDone={() => setReports(false)}
          onReported={onReported}
        />
      )}
      <ErrorLine text={action.error} />
    </Card>
  )
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: 16, marginTop: 8 },
})
