import { useRef, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { within } from '@/core/cut-text'
import { htmlToPreview } from '@/core/day/diary-text'
import { useNow } from '@/core/day/use-today'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { AuthorLine, writerOf } from '@/features/communities/shared/author-line'
import { PostedPicture } from '@/features/communities/shared/posted-picture'
import { ReactionPills } from '@/features/communities/shared/reaction-pills'
import { useReactions } from '@/features/communities/shared/use-reactions'
import { JournalImage } from '@/features/journal/photos/private-image'
import { moodEmoji } from '@/features/moods/mood-rules'
import { tap } from '@/ui/haptics'
import { Icon } from '@/ui/icon'
import { HeartBurst } from '@/ui/motion/press'
import { Card } from '@/ui/notebook-kit'
import { Pressable } from '@/ui/pressable'
import { opening } from '@/ui/screen/open-path'
import { ErrorLine } from '@/ui/screen-kit'
import { Tag } from '@/ui/theme-kit'
import { type FeedItem, feedAge } from './feed-store'

const DOUBLE_TAP_MS = 320

type Props = {
  uid: string
  item: FeedItem
  /** When it was read, where that was on an earlier visit: a press since then is newer. */
  readBefore: string | null
  onMore: () => void
  onReacted: (kind: string, on: boolean) => void
}

/** One shared page or thought. */
export function FeedCard({ uid, item, readBefore, onMore, onReacted }: Props) {
  const look = useNotebook()
  const now = useNow()
  const isPage = item.kind === 'entry'
  const reactions = useReactions({
    uid,
    of: isPage ? 'entry' : 'thought',
    id: item.id,
    myKinds: item.my_kinds,
    readBefore,
    isMine: item.mine,
    onStored: onReacted,
  })
  const [pops, setPops] = useState(0)
  const tappedAt = useRef(0)
  const text = (isPage ? htmlToPreview(item.opening) : item.content).trim()
  const photo = isPage ? item.photo : item.photo_url
  const open = opening(`/${item.kind}/${item.id}`)
  const faint = face(look, 'regular', 13, { lineHeight: 18, color: look.inkSoft })

  const press = (at: number) => {
    if (item.mine) return open?.()
    if (at - tappedAt.current > DOUBLE_TAP_MS) {
      tappedAt.current = at
      return
    }
    tappedAt.current = 0
    setPops((count) => count + 1)
    if (!reactions.kinds.includes('felt')) void reactions.toggle('felt', true)
  }

  if (!text && !photo) return null
  return (
    <Card>
      <AuthorLine
        item={item}
        facts={[feedAge(item.at, now)]}
        end={
          !item.mine && (
            <Pressable
              role="button"
              aria-label={`More about what ${writerOf(item)} shared`}
              hitSlop={12}
              onPress={() => {
                tap()
                onMore()
              }}
            >
              <Icon name="ellipsis-horizontal" size={18} color={look.inkSoft} />
            </Pressable>
          )
        }
      >
        {isPage && !!moodEmoji(item.mood) && <Text>{moodEmoji(item.mood)}</Text>}
        {!isPage && <Tag label="thought" />}
        {isPage && item.for_circles && <Tag icon="lock-closed-outline" label="for your circle" />}
      </AuthorLine>

      <Pressable onPress={() => press(Date.now())} onLongPress={() => open?.()}>
        {text !== '' && (
          <Text numberOfLines={photo ? 4 : 8} style={face(look, 'regular', 15, { lineHeight: 22 })}>
            {text}
          </Text>
        )}
        {photo &&
          (isPage ? <JournalImage memoryOnly path={photo} style={styles.photo} /> : <PostedPicture value={photo} />)}
      </Pressable>

      <View style={styles.actions}>
        <ReactionPills id={item.id} reactions={reactions} isMine={item.mine} by={writerOf(item)} counts={item.counts} />
        {open && (
          <Pressable
            role="link"
            aria-label={`Reply to ${writerOf(item)}${item.mine && item.replies > 0 ? `, ${item.replies} so far` : ''}`}
            hitSlop={8}
            onPress={open}
            style={styles.reply}
          >
            <Icon name="chatbubble-outline" size={18} color={look.inkSoft} />
            {item.mine && item.replies > 0 && <Text style={faint}>{item.replies}</Text>}
          </Pressable>
        )}
        {item.mine && !!item.counts?.views && (
          <View accessible aria-label={`Seen by ${item.counts.views}`} style={styles.reply}>
            <Icon name="eye-outline" size={18} color={look.inkSoft} />
            <Text style={faint}>{item.counts.views}</Text>
          </View>
        )}
      </View>
      <ErrorLine text={reactions.error} />
      {item.first_reply && (
        <Pressable
          role="link"
          disabled={!open}
          onPress={() => open?.()}
          style={[styles.first, { borderTopColor: look.line }]}
        >
          <Text numberOfLines={2} style={face(look, 'regular', 14, { lineHeight: 20 })}>
            <Text style={face(look, 'bold', 14, { lineHeight: 20 })}>{`${within(item.first_reply.name)}  `}</Text>
            {within(item.first_reply.body)}
          </Text>
          {item.replies > 1 && (
            <Text style={faint}>{item.mine ? `View all ${item.replies} replies` : 'View the replies'}</Text>
          )}
        </Pressable>
      )}
      {pops > 0 && <HeartBurst trigger={pops} />}
    </Card>
  )
}

const styles = StyleSheet.create({
  photo: { height: 240, borderRadius: 12, marginTop: 10 },
  actions: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: 14, marginTop: 12 },
  reply: { flexDirection: 'row', alignItems: 'center', gap: 5, minHeight: 36 },
  first: { marginTop: 12, paddingTop: 10, borderTopWidth: StyleSheet.hairlineWidth, gap: 2 },
})
