import { StyleSheet, View } from 'react-native'
import { useChanges } from '@/core/data/use-changes'
import { timeAgo } from '@/core/date-words'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { QuietButton } from '@/ui/notebook-kit'
import { type Action, LinkText, OtherVersion, Soft, TextBox } from '@/ui/screen-kit'
import { ReportLink } from '../report-link'
import { MAX_COMMENT } from '../task-rules'
import type { TeamTaskComment } from '../task-store'
import { commentEditKey } from './draft-keys'
import { grows } from './grows'

type Props = {
  comment: TeamTaskComment
  uid: string
  name: string | undefined
  now: Date
  editing: boolean
  /** Whether it shall really go. */
  asked: boolean
  action: Action
  /** Whoever has left can only take back what they said. */
  mayEdit: boolean
  onEdit: (on: boolean) => void
  onAsk: (on: boolean) => void
  onSave: (form: CommentForm) => void
  onRemove: () => void
  onReported: () => void
}

/** A comment. Whoever wrote it can change it. */
export function CommentRow({ comment, uid, name, now, editing, asked, action, mayEdit, ...on }: Props) {
  const look = useNotebook()
  const isMine = comment.userId === uid
  const busy = action.busy === comment.id
  const who = name ?? 'A former member'
  return (
    <View style={styles.row}>
      <View style={styles.head}>
        <Text numberOfLines={1} style={face(look, 'bold', 14, { ...styles.name, lineHeight: 19 })}>
          {isMine ? 'You' : who}
        </Text>
        <Text style={face(look, 'regular', 12.5, { color: look.inkSoft, lineHeight: 19 })}>
          {`${timeAgo(comment.createdAt, now)}${comment.editedAt ? ', edited' : ''}`}
        </Text>
      </View>
      {editing ? (
        <EditForm comment={comment} uid={uid} action={action} onSave={on.onSave} onClose={() => on.onEdit(false)} />
      ) : (
        <Text selectable style={face(look, 'regular', 15, { lineHeight: 22 })}>
          {comment.content}
        </Text>
      )}
      {!isMine && (
        <View style={styles.links}>
          <ReportLink type="team_comment" id={comment.id} name={who} onReported={on.onReported} />
        </View>
      )}
      {isMine && !editing && (
        <View style={styles.links}>
          {asked ? (
            <>
              <Soft text="Delete this comment?" size={13} />
              <LinkText label="Keep" tone="quiet" onPress={() => on.onAsk(false)} />
              <LinkText label="Delete" tone="danger" onPress={on.onRemove} />
            </>
          ) : (
            <>
              {mayEdit && (
                <LinkText
                  label="Edit"
                  spoken="Change your comment"
                  tone="quiet"
                  disabled={busy}
                  onPress={() => on.onEdit(true)}
                />
              )}
              <LinkText
                label="Delete"
                spoken="Delete your comment"
                tone="quiet"
                disabled={busy}
                onPress={() => on.onAsk(true)}
              />
            </>
          )}
        </View>
      )}
    </View>
  )
}

type FormProps = Pick<Props, 'comment' | 'uid' | 'action' | 'onSave'> & { onClose: () => void }

const useComment = (uid: string, { id, content }: TeamTaskComment) => useChanges(commentEditKey(uid, id), { content })
export type CommentForm = ReturnType<typeof useComment>

function EditForm({ comment, uid, action, onSave, onClose }: FormProps) {
  const form = useComment(uid, comment)
  const { content } = form.value
  const busy = action.busy === comment.id
  return (
    <View style={styles.form}>
      <TextBox
        autoFocus
        multiline
        aria-label="Your comment"
        value={content}
        // The form closes with the answer: nothing typed meanwhile may go with it.
        editable={!busy}
        maxLength={MAX_COMMENT}
        onChangeText={(next) => form.change({ content: next })}
        style={grows}
      />
      <OtherVersion form={form} action={action} says={{ content: true }} />
      <View style={styles.buttons}>
        <LinkText
          label="Cancel"
          tone="quiet"
          onPress={() => {
            void form.drop()
            onClose()
          }}
          style={styles.cancel}
        />
        <QuietButton label="Save" saving={busy} disabled={busy || content.trim() === ''} onPress={() => onSave(form)} />
      </View>
    </View>
  )
}

const styles = StyleSheet.create({
  row: { gap: 4 },
  head: { flexDirection: 'row', alignItems: 'baseline', gap: 10 },
  name: { flex: 1 },
  links: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', columnGap: 20, rowGap: 8, marginTop: 4 },
  form: { gap: 9, marginTop: 4 },
  cancel: { alignSelf: 'center' },
  buttons: { flexDirection: 'row', alignItems: 'center', justifyContent: 'flex-end', gap: 20 },
})
