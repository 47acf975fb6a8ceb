import type { ComponentProps } from 'react'
import { StyleSheet, View } from 'react-native'
import { chosenAmong } from '@/core/data/chosen'
import { useNotebook } from '@/core/look/notebook'
import { FieldsShut } from '@/ui/fields-shut'
import { Icon } from '@/ui/icon'
import { Pressable } from '@/ui/pressable'
import { Composer, ComposerBar, Soft } from '@/ui/screen-kit'
import { MemberToggle } from '@/ui/theme-kit'
import { authorName, MEMBER_HINT_COMMUNITY } from '../names'
import { addReply } from '../posts-store'
import { OwnHelp, offerHelp, orLook } from '../shared/own-help'
import { useComposer } from '../shared/use-composer'
import { useNameless } from '../shared/use-nameless'
import type { CommunityPost, CommunityReply } from '../types'

export const replyKey = (uid: string, post: string) => `wendlow:community:reply:${uid}:${post}`

/**
 * One's answer to a post. It keeps whom it answers, so that a second try can't hang it elsewhere. Once that reply isn't among
 * those `shown`, as it was reported, it answers the post.
 */
export function useReply(uid: string, post: CommunityPost, shown: readonly CommunityReply[]) {
  const isMemberPost = post.mine && post.is_anonymous
  const nameless = useNameless(isMemberPost, shown)
  const composer = useComposer({
    uid,
    table: 'community_replies',
    key: replyKey(uid, post.id),
    initial: { body: '', anon: null as boolean | null, parent: null as string | null },
    standsByList: true,
    failed: 'Not sent. Your words are safe here. Try again.',
    // Under a post "as a member" a name would tell who wrote it.
    send: (id, { body, anon, parent }) => {
      const answered = chosenAmong(shown, parent)?.id ?? null
      return orLook(addReply(id, { uid, post, parent: answered, body, anon: nameless.sent(isMemberPost || anon) }))
    },
  })
  return { ...composer, anon: nameless.shown(composer.words.anon) }
}

type Props = {
  uid: string
  composer: ReturnType<typeof useReply>
  post: CommunityPost
  replies: readonly CommunityReply[]
  isSupport: boolean
  isResting: boolean
  isClosed: boolean
  input: ComponentProps<typeof Composer>['input']
  onSent: (id: string) => void
}

export function ReplyComposer({ uid, composer, post, replies, isSupport, isResting, isClosed, input, onSent }: Props) {
  const look = useNotebook()
  const { anon } = composer
  const { body, parent } = composer.words
  const answered = chosenAmong(replies, parent)

  const closed = isResting
    ? 'This community is resting. You can read, but not post.'
    : isClosed
      ? 'Replies are closed'
      : null
  const send = () =>
    void composer.send({
      after: (row) => {
        if (row.crisis_signal) offerHelp({ ...row, uid, isPost: false })
        onSent(row.id)
      },
    })

  return (
    <>
      {closed ? (
        <ComposerBar>
          <Soft text={closed} style={styles.closed} />
        </ComposerBar>
      ) : (
        <Composer
          value={body}
          onChangeText={(next) => composer.change({ body: next })}
          placeholder={isSupport ? 'Write something kind' : 'Write a reply'}
          maxLength={5000}
          sending={composer.sending}
          error={composer.error}
          input={{ ...input, ...composer.input }}
          above={
            <FieldsShut value={composer.sending}>
              <View style={styles.above}>
                {answered && (
                  <View style={styles.answered}>
                    <Icon name="return-down-forward-outline" size={16} color={look.inkSoft} />
                    <Soft size={13} text={`Replying to ${authorName(answered)}`} style={styles.fill} />
                    <Pressable
                      role="button"
                      aria-label="Reply to the post instead"
                      hitSlop={12}
                      onPress={() => composer.change({ parent: null })}
                    >
                      <Icon name="close" size={16} color={look.inkSoft} />
                    </Pressable>
                  </View>
                )}
                {post.mine && post.is_anonymous ? (
                  <Soft size={13} text="Your replies here are as a member, like your post." />
                ) : (
                  <MemberToggle
                    on={anon}
                    onChange={(on) => composer.change({ anon: on })}
                    note={anon ? MEMBER_HINT_COMMUNITY : undefined}
                  />
                )}
              </View>
            </FieldsShut>
          }
          onSend={send}
        />
      )}
      {composer.termsSheet}
      <OwnHelp uid={uid} />
    </>
  )
}

const styles = StyleSheet.create({
  above: { gap: 8 },
  answered: { flexDirection: 'row', alignItems: 'center', gap: 8, paddingRight: 6 },
  fill: { flex: 1 },
  closed: { flex: 1, textAlign: 'center', paddingVertical: 10 },
})
