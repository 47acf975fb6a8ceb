/*
 * Puts one message into a bubble. It first works out which media is shown, whether a view-once
 * photo counts as open and whether the words are emoji alone; these flags then choose the bubble's
 * frame, the media view and the way the words are drawn. Inside, the order is quote, media, words,
 * then the line with time and state. Usernames for mentions are gathered once per members array
 * and shared between bubbles.
 */
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { Bubble, Quote } from '@/ui/chat/bubble'
import { EmojiOnly } from '@/ui/emoji/big-emoji'
import { emojiOnly } from '@/ui/emoji/emoji-text'
import { RichMediaView } from '@/ui/emoji/rich-media-view'
import { isSent } from '../thread/chat-message'
import { FileCard } from './file-card'
import { MentionText } from './mention-text'
import { MessageMeta } from './message-meta'
import { MessagePhoto, photoOf } from './message-photo'
import type { MessageRowProps } from './message-row'
import { isForMe, messageLine } from './message-rules'
import { useShownAs } from './shown-as'
import { useViewOnce } from './view-once'
import { ViewOncePhoto } from './view-once-photo'
import { VoiceNote } from './voice-note'

/** A message's words and what was sent along with them. */
export function MessageBubble(props: MessageRowProps & { isOwn: boolean }) {
  const { message, chat, quoted, isOwn, isLit, openedAt } = props
  const { content, viewOnce } = message
  const look = useNotebook()
  const { media, bytes } = useShownAs(message)
  const isOnce = viewOnce && media === 'photo'
  // A hook can't be skipped, so whatever isn't somebody else's view-once photo passes an empty
  // user id instead.
  const opened = useViewOnce(isOnce && !isOwn ? chat.uid : '', message.id)
  // A view-once photo gets a photo's frame and margins only when `opened` is an object. Otherwise
  // its words are laid out as usual and may still be drawn as emoji.
  const hasPhoto = media === 'photo' && (!isOnce || typeof opened === 'object')
  const photo = hasPhoto && !isOnce ? photoOf(message) : null
  // Emoji beside a voice note or a file are drawn as emoji too, but `bare` below drops the bubble
  // only when there is no media.
  const isEmoji = media !== 'rich' && !hasPhoto && emojiOnly(content) !== null
  const me = chat.members.find(({ id }) => id === chat.uid)?.username.toLowerCase()
  const words = face(look, 'regular', 15, { lineHeight: 21, ...(hasPhoto && { marginHorizontal: 9, marginTop: 6 }) })
  // Times are compared in milliseconds. With a chat opened at 09:00:00, somebody else's message of
  // 09:00:05 is fresh; the reader's own of that time is fresh only until it is sent.
  const isFresh = !isSent(message) || (!isOwn && Date.parse(message.createdAt) > openedAt)
  // Stays undefined for others in a circle, where the quote falls back to the author.
  const by = isOwn ? 'You' : chat.chat.kind === 'dm' ? chat.title : undefined
  return (
    <Bubble
      own={isOwn}
      by={by}
      lit={isLit}
      forMe={chat.chat.kind === 'circle' && isForMe(message, quoted, chat.uid, me ?? '')}
      bare={media === 'rich' || (isEmoji && !media)}
      photo={hasPhoto}
      faint={message.sending === 'under way'}
    >
      {quoted && <Quote name={quotedName(props)} text={messageLine(quoted)} by={by ?? props.author} />}
      {photo && <MessagePhoto key={message.id} photo={photo} />}
      {media === 'rich' && <RichMediaView key={message.id} value={message.mediaUrl ?? ''} />}
      {isOnce && <ViewOncePhoto key={message.id} message={message} chat={chat} doors={props.doors} />}
      {media === 'voice' && <VoiceNote message={message} />}
      {media === 'file' && <FileCard message={message} bytes={bytes} />}
      {content !== '' &&
        (isEmoji ? (
          <EmojiOnly text={content} id={message.id} fresh={isFresh} />
        ) : chat.chat.kind === 'circle' ? (
          <MentionText content={content} known={namesOf(chat.members)} me={me} own={isOwn} style={words} />
        ) : (
          <Text style={words}>{content}</Text>
        ))}
      <MessageMeta
        message={message}
        isOwn={isOwn}
        isRead={props.isRead}
        today={props.today}
        inset={hasPhoto ? 9 : 0}
        // One that wasn't sent can still be heard.
        onPress={media === 'voice' && message.sending === 'failed' ? () => props.doors.menu(message) : undefined}
      />
    </Bubble>
  )
}

/**
 * The reader's id is checked first: in a dm the title would otherwise stand over the reader's own
 * quoted words.
 */
function quotedName({ quoted, chat, quotedAuthor }: MessageRowProps): string {
  if (quoted?.userId === chat.uid) return 'You'
  return chat.chat.kind === 'circle' ? (quotedAuthor ?? 'Reply') : chat.title
}

/** The usernames that count as mentions. All messages of a chat share one set. */
const sets = new WeakMap<readonly object[], ReadonlySet<string>>()

/**
 * The array itself is the key, so a new array gets a new set, while one changed in place would
 * keep its old names. 'River' is kept as 'river', and empty usernames are dropped.
 */
function namesOf(members: readonly { username: string }[]): ReadonlySet<string> {
  const known = sets.get(members)
  if (known) return known
  const names = new Set(members.map(({ username }) => username.toLowerCase()).filter(Boolean))
  sets.set(members, names)
  return names
}
