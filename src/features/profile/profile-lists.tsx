import { StyleSheet, View } from 'react-native'
import Animated from 'react-native-reanimated'
import type { Answer } from '@/core/data/answer'
import { useLoad } from '@/core/data/use-load'
import { htmlToPreview } from '@/core/day/diary-text'
import { useNow, useToday } from '@/core/day/use-today'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { hasPath } from '@/core/paths'
import { PostedPicture } from '@/features/communities/shared/posted-picture'
import { feedAge } from '@/features/feed/feed-store'
import { habitEmoji, habitHex } from '@/features/habits/looks'
import { JournalImage } from '@/features/journal/photos/private-image'
import { moodEmoji } from '@/features/moods/mood-rules'
import { useHidden } from '@/features/safety/use-hidden'
import { EmojiTile } from '@/ui/emoji-kit'
import { Icon } from '@/ui/icon'
import { rise } from '@/ui/motion-kit'
import { Card, Chip, Rule } from '@/ui/notebook-kit'
import { Pressable } from '@/ui/pressable'
import { ChipRow, go, SectionLabel, Soft } from '@/ui/screen-kit'
import { LoadError } from '@/ui/states'
import {
  loadBadges,
  loadPublicHabits,
  loadThoughts,
  type PublicHabit,
  type SharedPage,
  type Thought,
} from './profile-store'

type Loaded<T> = { data: Answer<T> | null; failed: boolean; savedAt: string | null; reload: () => Promise<unknown> }
type Props = {
  uid: string
  personId: string
  isMe: boolean
  shared: Loaded<{ pages: SharedPage[]; count: number }>
}

/** What somebody shows of themselves. Each part loads alone. */
export function ProfileLists({ uid, personId, isMe, shared }: Props) {
  const today = useToday()
  /** Only of one's own the phone keeps a copy. */
  const copy = (name: string) => (isMe ? name : undefined)
  const badges = useLoad(
    `profile-badges:${uid}:${personId}`,
    () => loadBadges(personId),
    ['user_badges', 'blocks'],
    copy('my-profile-badges'),
  )
  const habits = useLoad(
    `profile-habits:${uid}:${personId}:${today}`,
    () => loadPublicHabits(personId, today),
    isMe ? ['habits', 'habit_logs'] : ['blocks'],
    copy('my-profile-habits'),
  )
  const thoughts = useLoad(
    `profile-thoughts:${uid}:${personId}`,
    () => loadThoughts(personId),
    ['thoughts', 'blocks'],
    copy('my-profile-thoughts'),
  )
  const hidden = useHidden(uid)
  const shownHabits = habits.data?.state === 'ready' ? habits.data.value : []

  return (
    <>
      {((badges.failed && !badges.data) || !!badges.data?.length) && <SectionLabel text="Badges" />}
      {badges.failed && !badges.data && <LoadError compact title="Couldn't load badges" onRetry={badges.reload} />}
      {!!badges.data?.length && (
        <ChipRow style={styles.badges}>
          {badges.data.map(({ id, name, description }) => (
            <Chip key={id} icon="ribbon-outline" label={name} spoken={`${name}. ${description ?? ''}`} />
          ))}
        </ChipRow>
      )}

      {((habits.failed && !habits.savedAt) || shownHabits.length > 0) && <SectionLabel text="Habits" />}
      {habits.failed && !habits.savedAt && (
        <LoadError
          compact
          title={shownHabits.length > 0 ? "Couldn't refresh habits" : "Couldn't load habits"}
          onRetry={habits.reload}
        />
      )}
      {shownHabits.length > 0 && (
        <Card>
          {shownHabits.map((habit, at) => (
            <View key={habit.id}>
              {at > 0 && <Rule />}
              <HabitLine habit={habit} />
            </View>
          ))}
        </Card>
      )}

      <SectionLabel text="Shared entries" />
      <List
        load={shared}
        rows={shared.data?.state === 'ready' ? hidden.shown('entry', shared.data.value.pages) : null}
        failed="Couldn't load their entries"
        none={isMe ? "You haven't shared any entries yet." : 'No shared entries yet.'}
        card={(page) => <PageCard page={page} />}
      />
      <SectionLabel text="Thoughts" />
      <List
        load={thoughts}
        rows={thoughts.data?.state === 'ready' ? hidden.shown('thought', thoughts.data.value) : null}
        failed="Couldn't load their thoughts"
        none={isMe ? "You haven't posted any public thoughts yet." : 'No public thoughts yet.'}
        card={(thought) => <ThoughtCard thought={thought} />}
      />
    </>
  )
}

type ListProps<Row> = {
  load: Loaded<unknown>
  /** Null while nothing is known. */
  rows: Row[] | null
  failed: string
  none: string
  card: (row: Row) => React.ReactNode
}

function List<Row extends { id: string }>({ load, rows, failed, none, card }: ListProps<Row>) {
  if (load.failed && !load.savedAt && !rows?.length) return <LoadError compact title={failed} onRetry={load.reload} />
  if (rows?.length === 0) return <Soft text={none} style={styles.none} />
  return rows?.map((row, at) => (
    <Animated.View key={row.id} entering={rise(at)}>
      {card(row)}
    </Animated.View>
  ))
}

function HabitLine({ habit }: { habit: PublicHabit }) {
  const look = useNotebook()
  const color = habitHex(look, habit.color)
  return (
    <View style={styles.habit}>
      <EmojiTile emoji={habitEmoji(habit.icon)} />
      <Text numberOfLines={1} style={face(look, 'semibold', 15, { flex: 1, lineHeight: 21 })}>
        {habit.name}
      </Text>
      <View
        accessible
        aria-label={`Kept on ${habit.last7.filter(Boolean).length} of the last 7 days`}
        style={styles.dots}
      >
        {habit.last7.map((done, at) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: the place is the day
          <View key={at} style={[styles.dot, { borderColor: color }, done && { backgroundColor: color }]} />
        ))}
      </View>
      {habit.streak > 0 && <Text style={face(look, 'semibold', 13.5, { lineHeight: 18 })}>{`🔥 ${habit.streak}`}</Text>}
    </View>
  )
}

function PageCard({ page }: { page: SharedPage }) {
  const look = useNotebook()
  const now = useNow()
  const photo = page.journal_media[0]?.url
  const isOpen = hasPath('/entry/x')
  return (
    <Pressable role="link" disabled={!isOpen} onPress={() => go(`/entry/${page.id}`)}>
      <Card>
        {photo && <JournalImage path={photo} style={styles.photo} />}
        <View style={styles.line}>
          {!!moodEmoji(page.mood) && <Text>{moodEmoji(page.mood)}</Text>}
          <Text style={face(look, 'regular', 13, { flex: 1, lineHeight: 18, color: look.inkSoft })}>
            {feedAge(page.created_at, now)}
          </Text>
          {isOpen && <Icon name="chevron-forward" size={16} color={look.inkSoft} />}
        </View>
        <Text numberOfLines={2} style={face(look, 'regular', 15, { lineHeight: 22 })}>
          {htmlToPreview(page.opening) || 'No words this day.'}
        </Text>
      </Card>
    </Pressable>
  )
}

function ThoughtCard({ thought }: { thought: Thought }) {
  const look = useNotebook()
  const now = useNow()
  const { photo_url: photo, content } = thought
  const isOpen = hasPath('/thought/x')
  return (
    <Pressable role="link" disabled={!isOpen} onPress={() => go(`/thought/${thought.id}`)}>
      <Card>
        <Text style={face(look, 'regular', 13, { lineHeight: 18, color: look.inkSoft })}>
          {feedAge(thought.created_at, now)}
        </Text>
        {content !== '' && (
          <Text numberOfLines={6} style={face(look, 'regular', 15, { lineHeight: 22, marginTop: 4 })}>
            {content}
          </Text>
        )}
        {photo && <PostedPicture value={photo} />}
      </Card>
    </Pressable>
  )
}

const styles = StyleSheet.create({
  badges: { marginBottom: 8 },
  none: { marginBottom: 14 },
  habit: { flexDirection: 'row', alignItems: 'center', gap: 10, minHeight: 44 },
  dots: { flexDirection: 'row', gap: 4 },
  dot: { width: 8, height: 8, borderRadius: 4, borderWidth: 1 },
  line: { flexDirection: 'row', alignItems: 'center', gap: 8, marginBottom: 4 },
  photo: { height: 168, borderRadius: 12, marginBottom: 10 },
})
