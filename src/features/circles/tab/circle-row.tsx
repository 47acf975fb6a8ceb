import { StyleSheet, View } from 'react-native'
import { ago } from '@/core/date-words'
import { useNow } from '@/core/day/use-today'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { tap } from '@/ui/haptics'
import { Icon } from '@/ui/icon'
import { Card, DidIt, Rule } from '@/ui/notebook-kit'
import { Pressable } from '@/ui/pressable'
import { go, RowError, Soft } from '@/ui/screen-kit'
import { UnreadBadge } from '../chat/unread-badge'
import { circlePath } from '../circle-link'
import { VisibilityBadge } from '../joining/visibility-badge'
import type { MyCircle } from '../my-circles'
import type { ChatLine } from './chat-lines'
import { waits } from './tab-rules'

type Props = {
  circle: MyCircle
  /** Without it nothing is known of its chat. */
  chat?: ChatLine
  /** Why the last tick of its habit wasn't saved. */
  error: string | null
  /** Ticks its habit, or takes that back, and answers whether that was saved. */
  onTick: () => unknown
}

/** One of the person's circles, with today's habit in it. */
export function CircleRow({ circle, chat, error, onTick }: Props) {
  return (
    <Card>
      <Head circle={circle} chat={chat} />
      {circle.habit && (
        <>
          <Rule />
          <Habit circle={circle} onTick={onTick} />
        </>
      )}
      <RowError text={error} />
    </Card>
  )
}

function Head({ circle, chat }: Pick<Props, 'circle' | 'chat'>) {
  const look = useNotebook()
  const now = useNow()
  const { id, name, visibility, purpose, memberCount, isOwner, joinCode } = circle
  const isNew = !!chat?.unread
  const line = chat ? (chat.last ?? purpose ?? 'No messages yet') : purpose
  return (
    <Pressable
      role="link"
      onPress={() => {
        tap()
        go(circlePath(id, { name }))
      }}
      style={({ pressed }) => [styles.head, pressed && styles.pressed]}
    >
      <View style={[styles.badge, { backgroundColor: look.raised }]}>
        <Icon name="people" size={20} color={look.ink} />
      </View>
      <View style={styles.words}>
        <View style={styles.line}>
          <Text numberOfLines={2} style={face(look, isNew ? 'heavy' : 'bold', 16, { flex: 1, lineHeight: 22 })}>
            {name}
          </Text>
          {chat?.muted && <Icon name="notifications-off" size={13} color={look.inkFaint} />}
          {!!chat?.at && (
            <Text style={face(look, 'medium', 12.5, { color: isNew && !chat.muted ? look.amberText : look.inkSoft })}>
              {ago(chat.at, new Date(now))}
            </Text>
          )}
        </View>
        {line && (
          <View style={styles.line}>
            <Text
              numberOfLines={1}
              style={face(look, isNew ? 'semibold' : 'regular', 14, {
                flex: 1,
                color: isNew ? look.ink : look.inkSoft,
                lineHeight: 20,
              })}
            >
              {line}
            </Text>
            {chat && <UnreadBadge small count={chat.unread} mentions={chat.mentions} muted={chat.muted} />}
          </View>
        )}
        <View style={styles.facts}>
          <View style={styles.line}>
            <VisibilityBadge visibility={visibility} />
            <Soft size={13} text={`${memberCount} ${memberCount === 1 ? 'member' : 'members'}`} />
          </View>
          {isOwner && (
            <>
              <Text style={[styles.owner, face(look, 'bold', 10), { backgroundColor: look.raised }]}>OWNER</Text>
              <Text style={[styles.code, { color: look.inkSoft }]}>{joinCode}</Text>
            </>
          )}
        </View>
      </View>
      {waits(circle) ? (
        <View role="img" aria-label="Waiting for you" style={[styles.dot, { backgroundColor: look.amber }]} />
      ) : (
        <Icon name="chevron-forward" size={18} color={look.inkFaint} />
      )}
    </Pressable>
  )
}

function Habit({ circle: { name, habit, away }, onTick }: { circle: MyCircle; onTick: () => unknown }) {
  const look = useNotebook()
  if (!habit) return null
  const { mine, done, total, streak } = habit
  return (
    <View style={styles.habit}>
      <View style={styles.words}>
        <Text numberOfLines={2} style={face(look, 'semibold', 14.5, { lineHeight: 20 })}>
          {habit.name}
        </Text>
        <View style={styles.facts}>
          <Soft size={13} text={away && !mine ? "You're away" : `${done} of ${total} today`} />
          {streak > 1 && <Soft size={13} text={`${streak} day run`} />}
        </View>
      </View>
      <DidIt
        state={mine ? 'done' : 'todo'}
        words="I did it"
        label={`I did it: ${habit.name}, ${name}`}
        onPress={onTick}
      />
    </View>
  )
}

const styles = StyleSheet.create({
  head: { flexDirection: 'row', alignItems: 'center', gap: 12, borderRadius: 8 },
  pressed: { opacity: 0.7 },
  badge: { width: 42, height: 42, borderRadius: 21, alignItems: 'center', justifyContent: 'center' },
  words: { flex: 1, gap: 2 },
  line: { flexDirection: 'row', alignItems: 'center', gap: 6 },
  facts: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', columnGap: 10 },
  owner: { paddingHorizontal: 6, paddingVertical: 2, borderRadius: 6, letterSpacing: 0.8, lineHeight: 13 },
  code: { fontFamily: 'monospace', fontSize: 12.5, letterSpacing: 1, lineHeight: 18 },
  dot: { width: 10, height: 10, marginHorizontal: 4, borderRadius: 5 },
  habit: { flexDirection: 'row', alignItems: 'center', gap: 12 },
})
