import { StyleSheet, View } from 'react-native'
import Animated from 'react-native-reanimated'
import { useLoad } from '@/core/data/use-load'
import { dateWords } from '@/core/date-words'
import { htmlToPreview } from '@/core/day/diary-text'
import { createdDay } from '@/core/days'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { useUserId } from '@/core/session/session'
import { useParams } from '@/core/use-params'
import { type Book, useAddressBook } from '@/features/letters/pen-friends/use-address-book'
import { Avatar } from '@/ui/avatar'
import { Icon } from '@/ui/icon'
import { rise } from '@/ui/motion-kit'
import { Card, PageHeader, Seal, StatRow, StatTile } from '@/ui/notebook-kit'
import { Page } from '@/ui/page'
import { goBack, Soft } from '@/ui/screen-kit'
import { EmptyState } from '@/ui/states'
import { PenFriendActions } from './pen-friend-actions'
import { ProfileLists } from './profile-lists'
import { ProfileSafety } from './profile-safety'
import { loadIsBlocked, loadProfile, loadShared, type Profile } from './profile-store'

/** Somebody as others see them. One's own is the same page, with one's runs. */
export default function ProfileScreen() {
  const uid = useUserId()
  const { username = '' } = useParams<{ username?: string }>()
  const load = useLoad(username && `profile:${uid}:${username}`, () => loadProfile(username), ['users'], {
    name: `profile:${username}`,
    // What others show is theirs to take back.
    keeps: (answer) => answer.state === 'ready' && answer.value?.id === uid,
  })
  // Asked for at the same moment: what a private account shows depends on it.
  const friends = useAddressBook(uid)
  const person = load.data?.state === 'ready' ? load.data.value : null
  return (
    <Page
      header={<PageHeader title={person ? `@${person.username}` : 'Profile'} onBack={() => goBack('/')} />}
      together
      load={load}
      failed="Couldn't load this profile"
      failedAgain="Couldn't refresh this profile"
    >
      {person && <ProfileOf key={person.id} uid={uid} person={person} friends={friends} />}
      {load.data?.state === 'ready' && !person && (
        <EmptyState
          icon="person-outline"
          title="User not found"
          subtitle="They may have changed their username or left."
        />
      )}
    </Page>
  )
}

function ProfileOf({ uid, person, friends }: { uid: string; person: Profile; friends: Book }) {
  const look = useNotebook()
  const isMe = person.id === uid
  const name = person.display_name || person.username
  const { load: known, book } = friends
  const between = book?.byUser.get(person.id) ?? null
  const blocks = useLoad(uid && !isMe ? `blocks:${uid}:${person.id}` : null, () => loadIsBlocked(uid, person.id), [
    'blocks',
  ])
  const isBlocked = blocks.data?.state === 'ready' ? blocks.data.value : null
  // A private account shows its shared pages to pen friends, whom it approved.
  const isClosed = person.is_private && !isMe && between?.status !== 'accepted'
  const shared = useLoad(
    isClosed ? null : `shared-pages:${uid}:${person.id}`,
    () => loadShared(person.id),
    ['journal_entries', 'blocks'],
    isMe ? 'my-shared-pages' : undefined,
  )
  // Nobody is taken for a pen friend because that can't be read.
  const isShut = isClosed && (known.data !== null || known.failed)
  const count = isShut ? 0 : shared.data?.state === 'ready' ? shared.data.value.count : null
  const joined = createdDay(person.created_at)
  const bio = htmlToPreview(person.bio)

  return (
    <>
      <Animated.View entering={rise(0)}>
        <Card style={styles.head}>
          {isMe && person.streak_days > 0 && (
            <View pointerEvents="none" style={styles.seal}>
              <Seal value={person.streak_days} label="in a row" />
            </View>
          )}
          <View style={[styles.ring, { borderColor: look.amber }]}>
            <Avatar url={person.avatar_url} mark={person.avatar_mark} name={name} size={94} />
          </View>
          <Text numberOfLines={2} style={face(look, 'bold', 22, { lineHeight: 28, textAlign: 'center' })}>
            {name}
          </Text>
          <Text numberOfLines={1} style={face(look, 'regular', 14, { lineHeight: 20, color: look.inkSoft })}>
            {`@${person.username}`}
          </Text>
          {bio !== '' && <Text style={face(look, 'regular', 15, { ...styles.bio, lineHeight: 22 })}>{bio}</Text>}
        </Card>
      </Animated.View>

      {uid && !isMe && known.data && (
        <PenFriendActions
          uid={uid}
          person={person}
          book={book}
          isBlocked={isBlocked === true}
          onChanged={known.reload}
        />
      )}
      {uid && !isMe && (
        <ProfileSafety
          uid={uid}
          otherId={person.id}
          name={person.display_name || `@${person.username}`}
          isBlocked={isBlocked}
          onChanged={blocks.reload}
        />
      )}

      <StatRow>
        {isMe && <StatTile label="Current" value={person.streak_days} sub="day streak" />}
        {isMe && <StatTile label="Longest" value={person.longest_streak} sub="best" />}
        {count !== null && <StatTile label="Shared" value={count} sub={count === 1 ? 'entry' : 'entries'} />}
        <StatTile label="Joined" value={dateWords(joined, 'month')} sub={joined.slice(0, 4)} />
      </StatRow>

      {isClosed ? (
        isShut && (
          <Card style={styles.head}>
            <Icon name="lock-closed-outline" size={22} color={look.inkSoft} />
            <Text style={face(look, 'semibold', 16, { lineHeight: 22 })}>This account is private</Text>
            <Soft text="Their shared entries are for people they approve." style={{ textAlign: 'center' }} />
          </Card>
        )
      ) : (
        <ProfileLists uid={uid} personId={person.id} isMe={isMe} shared={shared} />
      )}
    </>
  )
}

const styles = StyleSheet.create({
  head: { alignItems: 'center', gap: 4 },
  seal: { position: 'absolute', top: 12, right: 12 },
  ring: { borderWidth: 2, borderRadius: 52, padding: 3, marginBottom: 8 },
  // A long word or address breaks rather than leave the card.
  bio: { maxWidth: '100%', marginTop: 8, textAlign: 'center' },
})
