import { StyleSheet, View } from 'react-native'
import { ago } from '@/core/date-words'
import { useNow } from '@/core/day/use-today'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { isMood, MOOD_EMOJI, MOOD_LABEL } from '@/features/moods/mood-rules'
import { Avatar } from '@/ui/avatar'
import { PressableScale } from '@/ui/motion/press'
import { Card } from '@/ui/notebook-kit'
import { opening } from '@/ui/screen/open-path'
import { Soft } from '@/ui/screen-kit'
import { Tag } from '@/ui/theme-kit'
import { authorName, GONE_WORDS, holdSentence, personName } from '../names'
import type { CommunityPost } from '../types'

const feelingWords = (feeling: string) => (isMood(feeling) ? `${MOOD_EMOJI[feeling]} ${MOOD_LABEL[feeling]}` : feeling)

type Props = {
  post: CommunityPost
  tag?: string
  /** Posts with a content note show their words at once. */
  showsNoted: boolean
  hasNews: boolean
  isPinned: boolean
}

/** One post of a community's list. */
export function PostRow({ post, tag, showsNoted, hasNews, isPinned }: Props) {
  const look = useNotebook()
  const now = useNow()
  const { mine, is_anonymous, author } = post
  const isHeld = mine && post.status === 'held'
  const isRemoved = post.status === 'removed'
  const isCovered = !!post.content_note && !showsNoted && !mine
  const hasTags = isPinned || !!post.feeling || !!tag || !!post.locked_at || isHeld || (mine && isRemoved)
  const soft = face(look, 'regular', 14.5, { color: look.inkSoft, lineHeight: 21 })
  return (
    <PressableScale scaleTo={0.985} role="link" onPress={opening(`/community/post/${post.id}`)}>
      <Card style={[styles.card, isRemoved && styles.removed]}>
        {hasTags && (
          <View style={styles.tags}>
            {isPinned && <Tag icon="pin-outline" label="Pinned" />}
            {post.feeling && <Tag label={feelingWords(post.feeling)} />}
            {tag && <Tag tone="warm" label={tag} />}
            {post.locked_at && <Tag icon="lock-closed-outline" label="Replies closed" />}
            {isHeld && <Tag icon="time-outline" label="Waiting for a check" />}
            {mine && isRemoved && <Tag tone="danger" label="Removed" />}
          </View>
        )}
        <View style={styles.line}>
          <Text numberOfLines={2} style={face(look, 'bold', 16.5, { flex: 1, lineHeight: 23 })}>
            {post.title || GONE_WORDS}
          </Text>
          {hasNews && (
            <View
              accessible
              role="img"
              aria-label="New replies"
              style={[styles.dot, { backgroundColor: look.amber }]}
            />
          )}
        </View>
        {isCovered ? (
          <Text style={[soft, styles.note]}>{`Content note: ${post.content_note}. Tap to read.`}</Text>
        ) : (
          post.body !== '' && (
            <Text numberOfLines={2} style={soft}>
              {post.body}
            </Text>
          )
        )}
        {isHeld && <Soft size={13} text={holdSentence(post.hold_reason)} />}
        <View style={styles.foot}>
          <Avatar
            size={22}
            anonymous={is_anonymous}
            name={personName(author)}
            url={is_anonymous ? null : author?.avatar_url}
            mark={is_anonymous ? null : author?.avatar_mark}
          />
          <Text numberOfLines={1} style={face(look, 'regular', 13, { flex: 1, color: look.inkSoft, lineHeight: 18 })}>
            {`${authorName(post)} · ${ago(post.created_at, new Date(now))}`}
          </Text>
        </View>
      </Card>
    </PressableScale>
  )
}

const styles = StyleSheet.create({
  card: { gap: 6, marginBottom: 10 },
  removed: { opacity: 0.6 },
  tags: { flexDirection: 'row', flexWrap: 'wrap', gap: 6 },
  line: { flexDirection: 'row', alignItems: 'center', gap: 10 },
  dot: { width: 9, height: 9, borderRadius: 5 },
  note: { fontStyle: 'italic' },
  foot: { flexDirection: 'row', alignItems: 'center', gap: 8, marginTop: 4 },
})
