import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { useDraft } from '@/core/data/use-draft'
import { useNow } from '@/core/day/use-today'
import { useHidden } from '@/features/safety/use-hidden'
import { Gliding } from '@/ui/motion-kit'
import { Card, CardHead, QuietButton, Rule } from '@/ui/notebook-kit'
import { ErrorLine, LinkText, Soft, TextBox, useAction } from '@/ui/screen-kit'
import { outcomeOf } from '../refusal'
import { MAX_COMMENT } from '../task-rules'
import { deleteComment, postComment, type TeamTaskComment } from '../task-store'
import { CommentRow } from './comment-row'
import { commentKey } from './draft-keys'
import { grows } from './grows'
import type { Shown } from './use-task-page'

/** So many of the newest show at first. */
const FIRST = 15

/** What the people of a goal say about a task. Others only see what they once said themselves. */
export function Comments({ shown }: { shown: Shown }) {
  const { uid, page, isMember, change } = shown
  const { task, names } = page
  const hidden = useHidden(uid)
  const comments = hidden.shown('team_comment', page.comments)
  const now = new Date(useNow())
  const action = useAction({ perKey: true, form: `comments of ${task.id}` })
  const key = commentKey(uid, task.id)
  const posting = useAction({ form: key })
  const draft = useDraft(key, { text: '' }, 'team_task_comments', () => posting.say(null))
  const [editing, setEditing] = useState<string | null>(null)
  const [asked, setAsked] = useState<string | null>(null)
  const [showsAll, setShowsAll] = useState(false)
  const [counted] = useState(comments.length)
  if (!isMember && comments.length === 0) return null

  const clear = () => {
    action.say(null)
    posting.say(null)
  }
  const put = (update: (now: TeamTaskComment[]) => TeamTaskComment[]) =>
    change(({ task, comments: before }) => {
      const comments = update(before)
      return { comments, task: { ...task, commentCount: task.commentCount + comments.length - before.length } }
    })

  const post = () => {
    if (draft.value.text.trim() === '' || posting.busy) return
    clear()
    const send = async (text: string, id: string) => {
      const posted = await postComment(id, task.id, text)
      if (posted.state === 'ready') put((now) => [...now.filter((one) => one.id !== id), posted.value])
      return posted
    }
    const save = async () => {
      const posted = await draft.save(({ text }, id) => send(text, id))
      return outcomeOf(posted, "Couldn't post that. Check your connection and try again.")
    }
    // Nothing closes, but whoever left and came back finds the words in the field until they stand above it.
    return posting.run('post', save, { close: () => null })
  }

  const remove = (id: string) => {
    if (action.isBusy(id)) return
    clear()
    setAsked(null)
    return action.run(id, () => deleteComment(id), {
      failed: "Couldn't delete that comment. Check your connection and try again.",
      after: () => put((now) => now.filter((one) => one.id !== id)),
    })
  }

  const earlier = showsAll ? 0 : Math.max(0, counted - FIRST)
  // There may be more than were loaded.
  const count = task.commentCount > page.comments.length ? `newest ${comments.length}` : String(comments.length)
  return (
    <Card>
      <CardHead title="Comments" right={comments.length > 0 ? count : undefined} />
      <View>
        {earlier > 0 && (
          <>
            <LinkText label={`Show ${earlier} earlier`} onPress={() => setShowsAll(true)} />
            <Rule />
          </>
        )}
        {comments.slice(earlier).map((comment, place) => (
          <View key={comment.id}>
            {place > 0 && <Rule />}
            <CommentRow
              uid={uid}
              comment={comment}
              now={now}
              name={names[comment.userId]}
              editing={editing === comment.id}
              asked={asked === comment.id}
              busy={action.isBusy(comment.id)}
              mayEdit={isMember}
              outcomeOf={shown.outcomeOf}
              onEdit={(on) => {
                setAsked(null)
                clear()
                setEditing(on ? comment.id : null)
              }}
              onAsk={(on) => setAsked(on ? comment.id : null)}
              onSaved={(saved) => put((now) => now.map((one) => (one.id === saved.id ? saved : one)))}
              onRemove={() => void remove(comment.id)}
              onReported={() => void hidden.reload()}
            />
          </View>
        ))}
        {comments.length === 0 && <Soft text="No comments yet." />}
      </View>
      {isMember && (
        <Gliding style={styles.composer}>
          <TextBox
            multiline
            placeholder="Write a comment for the people in this team goal"
            aria-label="New comment"
            value={draft.value.text}
            editable={!draft.saving}
            maxLength={MAX_COMMENT}
            onChangeText={(text) => {
              clear()
              draft.change({ text })
            }}
            style={grows}
          />
          <QuietButton
            label="Post"
            loading={posting.busy !== null}
            disabled={draft.value.text.trim() === ''}
            onPress={() => void post()}
            style={styles.post}
          />
        </Gliding>
      )}
      <ErrorLine text={posting.error ?? action.error} />
    </Card>
  )
}

const styles = StyleSheet.create({
  composer: { marginTop: 14, gap: 9 },
  post: { alignSelf: 'flex-end' },
})
