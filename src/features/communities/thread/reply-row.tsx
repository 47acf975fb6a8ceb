import { StyleSheet, View } from 'react-native'
import { ago } from '@/core/date-words'
import { useNow } from '@/core/day/use-today'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { bump, tap } from '@/ui/haptics'
import { Icon } from '@/ui/icon'
import { Pressable } from '@/ui/pressable'
import { ErrorLine, LinkText, Soft } from '@/ui/screen-kit'
import { authorName, GONE_WORDS, holdSentence } from '../names'
import { AuthorLine } from '../shared/author-line'
import { CARE } from '../shared/reactions-store'
import { useReactions } from '../shared/use-reactions'
import type { CommunityReply } from '../types'
import type { TalkRow } from './talk-rules'
import type { Care } from './thread-store'

type Props = {
  uid: string
  row: TalkRow
  /** The person's own reactions, and those to what they wrote. */
  care: readonly Care[]
  /** When it was read, where that was on an earlier visit: a press since then is newer. */
  readBefore: string | null
  canReply: boolean
  onFold: (top: string) => void
  onReply: (reply: CommunityReply) => void
  onMenu: (reply: CommunityReply) => void
  onWho: (id: string) => void
}

/** A reply in its conversation, with the line at its side that folds the conversation. */
export function ReplyRow({ uid, row, onFold, ...rest }: Props) {
  const look = useNotebook()
  const isTop = row.id === row.top
  return (
    <View style={styles.row}>
      <Pressable
        role="button"
        aria-label={`${row.isFolded ? 'Show' : 'Fold'} this conversation, begun by ${authorName(row.reply)}`}
        aria-expanded={!row.isFolded}
        // Once is enough for a screen reader.
        aria-hidden={!isTop}
        tabIndex={isTop ? 0 : -1}
        hitSlop={{ left: 18, right: 6 }}
        onPress={() => {
          tap()
          onFold(row.top)
        }}
        style={({ pressed }) => [styles.bar, pressed && styles.pressed]}
      >
        <View style={[styles.line, row.isLast && styles.end, { backgroundColor: look.lineStrong }]} />
      </Pressable>
      <View style={[styles.content, !isTop && styles.answer, row.isLast && styles.last]}>
        <Reply uid={uid} row={row} {...rest} />
        {row.folded > 0 && (
          <Soft size={13} text={row.folded === 1 ? '1 more reply folded' : `${row.folded} more replies folded`} />
        )}
      </View>
    </View>
  )
}

function Reply({ uid, row, care, readBefore, canReply, onReply, onMenu, onWho }: Omit<Props, 'onFold'>) {
  const look = useNotebook()
  const now = new Date(useNow())
  const { reply, answered } = row
  const { id, mine, status } = reply
  const ofIt = care.filter(({ target_id }) => target_id === id)
  const reactions = useReactions({
    uid,
    of: 'reply',
    id,
    myKinds: ofIt.filter(({ user_id }) => user_id === uid).map(({ kind }) => kind),
    readBefore,
    isMine: mine,
  })
  const name = authorName(reply)
  return (
    <Pressable
      delayLongPress={350}
      onLongPress={() => {
        bump()
        onMenu(reply)
      }}
      style={status === 'removed' && styles.removed}
    >
      <AuthorLine
        size={30}
        item={reply}
        name={name}
        facts={[ago(reply.created_at, now)]}
        end={
          <Pressable role="button" aria-label={`Reply menu, ${name}`} hitSlop={13} onPress={() => onMenu(reply)}>
            <Icon name="ellipsis-horizontal" size={18} color={look.inkSoft} />
          </Pressable>
        }
      />
      {answered && <Soft size={13} text={`Replying to ${authorName(answered)}`} style={styles.to} />}
      {mine && status === 'held' && <Soft size={13} text={holdSentence(reply.hold_reason)} style={styles.to} />}
      {mine && status === 'removed' && (
        <Text style={face(look, 'medium', 13, { color: look.danger, lineHeight: 18, marginBottom: 4 })}>
          {reply.removed_reason ? `Removed: ${reply.removed_reason}` : 'Removed'}
        </Text>
      )}
      {reply.body === '' ? (
        <Soft text={GONE_WORDS} style={styles.gone} />
      ) : (
        <Text style={face(look, 'regular', 15, { lineHeight: 22 })}>{reply.body}</Text>
      )}
      <View style={styles.actions}>
        {!mine &&
          status === 'visible' &&
          CARE.map(({ kind, label, icon, full }) => {
            const isOn = reactions.kinds.includes(kind)
            return (
              <Pressable
                key={kind}
                role="button"
                aria-label={`${label}, ${name}`}
                aria-selected={isOn}
                onPress={() => void reactions.toggle(kind)}
                style={({ pressed }) => [styles.care, pressed && styles.pressed]}
              >
                <Icon name={isOn ? full : icon} size={19} color={isOn ? look.amberText : look.inkSoft} />
              </Pressable>
            )
          })}
        {mine && ofIt.length > 0 && <LinkText label="Who sent care" onPress={() => onWho(id)} style={styles.who} />}
        {canReply && (
          <LinkText
            tone="quiet"
            label="Reply"
            spoken={`Reply to ${name}`}
            onPress={() => onReply(reply)}
            style={styles.reply}
          />
        )}
      </View>
      <ErrorLine text={reactions.error} />
    </Pressable>
  )
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row' },
  bar: { width: 16, alignItems: 'flex-start' },
  line: { flex: 1, width: 2, borderRadius: 1 },
  end: { marginBottom: 18 },
  content: { flex: 1, minWidth: 0, paddingBottom: 10 },
  answer: { paddingLeft: 16 },
  last: { paddingBottom: 22 },
  pressed: { opacity: 0.5 },
  removed: { opacity: 0.6 },
  to: { marginTop: -4, marginBottom: 4 },
  gone: { fontStyle: 'italic' },
  actions: { flexDirection: 'row', alignItems: 'center', minHeight: 44 },
  // The first sign stands below the words' beginning.
  care: { left: -12, width: 44, height: 44, alignItems: 'center', justifyContent: 'center' },
  who: { alignSelf: 'center' },
  reply: { marginLeft: 'auto', alignSelf: 'center' },
})
