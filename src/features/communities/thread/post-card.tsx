import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { ago } from '@/core/date-words'
import { useNow } from '@/core/day/use-today'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { isMood, MOOD_EMOJI, MOOD_LABEL } from '@/features/moods/mood-rules'
import { tap } from '@/ui/haptics'
import { Icon } from '@/ui/icon'
import { Card, Chip, QuietButton } from '@/ui/notebook-kit'
import { ChipRow, ErrorLine, LinkText, Soft } from '@/ui/screen-kit'
import { Tag } from '@/ui/theme-kit'
import { authorName, GONE_WORDS } from '../names'
import { AuthorLine } from '../shared/author-line'
import { CARE } from '../shared/reactions-store'
import { useReactions } from '../shared/use-reactions'
import type { CommunityPost } from '../types'
import type { Care } from './thread-store'

type Props = {
  uid: string
  post: CommunityPost
  care: readonly Care[]
  /** When it was read, where that was on an earlier visit: a press since then is newer. */
  readBefore: string | null
  /** Posts with a content note show their words at once. */
  showsNoted: boolean
  /** Undefined while that isn't known. */
  following?: boolean
  followError: string | null
  onFollow: () => void
  onWho: () => void
}

/** The post of a thread, with what one can do about it. */
export function PostCard({ uid, post, care, readBefore, showsNoted, following, followError, onFollow, onWho }: Props) {
  const look = useNotebook()
  const now = new Date(useNow())
  const { id, mine, feeling, content_note: note } = post
  const [isUncovered, setUncovered] = useState(false)
  const isCovered = !!note && !mine && !showsNoted && !isUncovered
  const ofIt = care.filter(({ target_id }) => target_id === id)
  const reactions = useReactions({
    uid,
    of: 'post',
    id,
    myKinds: ofIt.filter(({ user_id }) => user_id === uid).map(({ kind }) => kind),
    readBefore,
    isMine: mine,
  })
  return (
    <Card style={styles.card}>
      {(feeling || post.pinned_at || post.locked_at) && (
        <View style={styles.tags}>
          {feeling && <Tag label={isMood(feeling) ? `${MOOD_EMOJI[feeling]} ${MOOD_LABEL[feeling]}` : feeling} />}
          {post.pinned_at && <Tag icon="pin-outline" label="Pinned" />}
          {post.locked_at && <Tag icon="lock-closed-outline" label="Replies closed" />}
        </View>
      )}
      {post.title === '' ? (
        <Soft text={GONE_WORDS} style={styles.gone} />
      ) : (
        <Text selectable role="heading" aria-level={2} style={face(look, 'bold', 20, { lineHeight: 27 })}>
          {post.title}
        </Text>
      )}
      <View style={styles.author}>
        <AuthorLine size={34} item={post} name={authorName(post)} facts={[ago(post.created_at, now)]} />
      </View>
      {isCovered ? (
        <View style={[styles.cover, { backgroundColor: look.raised, borderColor: look.line }]}>
          <Icon name="eye-off-outline" size={18} color={look.inkSoft} />
          <Soft text={`Content note: ${note}`} style={styles.fill} />
          <LinkText
            label="Show"
            onPress={() => {
              tap()
              setUncovered(true)
            }}
          />
        </View>
      ) : (
        <>
          {note && <Soft size={13} text={`Content note: ${note}`} />}
          {post.body !== '' && (
            <Text selectable style={face(look, 'regular', 16, { lineHeight: 24 })}>
              {post.body}
            </Text>
          )}
        </>
      )}
      <ChipRow style={styles.chips}>
        {!mine &&
          post.status === 'visible' &&
          CARE.map(({ kind, label, icon }) => (
            <Chip
              key={kind}
              icon={icon}
              label={label}
              selected={reactions.kinds.includes(kind)}
              onPress={() => void reactions.toggle(kind)}
            />
          ))}
        {following !== undefined && (
          <Chip
            icon={following ? 'notifications' : 'notifications-outline'}
            label={following ? 'Following' : 'Follow'}
            selected={following}
            onPress={onFollow}
          />
        )}
      </ChipRow>
      {mine && ofIt.length > 0 && <QuietButton label="See who sent care" onPress={onWho} />}
      <ErrorLine text={reactions.error ?? followError} />
    </Card>
  )
}

const styles = StyleSheet.create({
  card: { gap: 8 },
  tags: { flexDirection: 'row', flexWrap: 'wrap', gap: 6 },
  gone: { fontStyle: 'italic' },
  // The line leaves room for what follows it by itself.
  author: { marginBottom: -8, marginTop: 2 },
  cover: { flexDirection: 'row', alignItems: 'center', gap: 10, padding: 12, borderWidth: 1, borderRadius: 12 },
  fill: { flex: 1 },
  chips: { marginTop: 4 },
})
