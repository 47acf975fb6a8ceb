import { useEffect, useEffectEvent } from 'react'
import { StyleSheet, View } from 'react-native'
import { useChanges } from '@/core/data/use-changes'
import { timeAgo } from '@/core/date-words'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { ReportLink } from '@/features/safety/report-link'
import { QuietButton } from '@/ui/notebook-kit'
import { ErrorLine, LinkText, OtherVersion, Soft, TextBox, useAction } from '@/ui/screen-kit'
import { MAX_COMMENT } from '../task-rules'
import { editComment, type TeamTaskComment } from '../task-store'
import { commentEditKey } from './draft-keys'
import { grows } from './grows'
import type { Shown } from './use-task-page'

type Props = {
  comment: TeamTaskComment
  uid: string
  name: string | undefined
  now: Date
  editing: boolean
  /** Whether it shall really go. */
  asked: boolean
  /** It is being deleted. */
  busy: boolean
  /** Whoever has left can only take back what they said. */
  mayEdit: boolean
  onEdit: (on: boolean) => void
  onAsk: (on: boolean) => void
  outcomeOf: Shown['outcomeOf']
  onSaved: (comment: TeamTaskComment) => void
  onRemove: () => void
  onReported: () => void
}

/** A comment. Whoever wrote it can change it. */
export function CommentRow({ comment, uid, name, now, editing, asked, busy, mayEdit, outcomeOf, ...on }: Props) {
  const look = useNotebook()
  const isMine = comment.userId === uid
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
        <EditForm
          comment={comment}
          uid={uid}
          outcomeOf={outcomeOf}
          onSaved={on.onSaved}
          onClose={() => on.onEdit(false)}
        />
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

type FormProps = Pick<Props, 'comment' | 'uid' | 'outcomeOf' | 'onSaved'> & { onClose: () => void }

function EditForm({ comment: { id, content: stored }, uid, outcomeOf, onSaved, onClose }: FormProps) {
  const key = commentEditKey(uid, id)
  const form = useChanges(key, { content: stored })
  const action = useAction({ form: key, close: onClose })
  const { content } = form.value
  const busy = action.busy !== null
  // One that was emptied and left begins with the comment again.
  const begin = useEffectEvent(() => {
    if (content.trim() === '') void form.drop()
  })
  useEffect(() => {
    if (form.ready) begin()
  }, [form.ready])

  const write = async () => {
    const saved = await form.save(({ content = '' }, seen) => editComment(id, content, seen))
    if (saved.state !== 'ready') return outcomeOf(saved)
    if (saved.value) onSaved(saved.value)
    return true
  }
  return (
    <View style={styles.form}>
      <TextBox
        autoFocus
        multiline
        aria-label="Your comment"
        value={content}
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
          disabled={busy}
          onPress={() => {
            action.say(null)
            void form.drop()
            onClose()
          }}
          style={styles.cancel}
        />
        <QuietButton
          label="Save"
          saving={busy}
          disabled={busy || content.trim() === ''}
          onPress={() => void action.run('save', write, { close: onClose })}
        />
      </View>
      <ErrorLine text={action.error} />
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
