import { ActivityIndicator, StyleSheet, View } from 'react-native'
import Animated from 'react-native-reanimated'
import { within } from '@/core/cut-text'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { EmojiTile } from '@/ui/emoji-kit'
import { rise } from '@/ui/motion-kit'
import { Card, HeaderAction } from '@/ui/notebook-kit'
import { RowError } from '@/ui/screen-kit'
import { StillRows } from '@/ui/still-rows'
import { useOnceStill } from '@/ui/use-once-still'
import { personName } from './address-book'
import { Answers } from './pen-friends-sheet'
import type { Book } from './use-address-book'
import { usePenFriends } from './use-pen-friends'

/** So many requests stand above the letters; the page of pen friends has them all. */
const MOST = 3

/** Who would like to be pen friends, above the letters that came. */
export function FriendRequests({ book }: { book: Book }) {
  const look = useNotebook()
  // A note says as well what fails here: it may be about somebody who stands only on the page of pen friends.
  const deeds = usePenFriends(book, false)
  const waiting = book.book?.incoming ?? []
  // The next one comes up once nobody is on their way to what lies below.
  const first = useOnceStill(book.book?.incoming)?.slice(0, MOST) ?? []
  const asking = first.filter(({ id }) => waiting.some((other) => other.id === id))
  return (
    <StillRows>
      {asking.map((friendship, place) => (
        <Animated.View key={friendship.id} entering={rise(place)}>
          <Card style={styles.card}>
            <View style={styles.asks}>
              <EmojiTile emoji="💌" />
              <Text style={face(look, 'regular', 14.5, { flex: 1, lineHeight: 20 })}>
                <Text style={face(look, 'bold', 14.5)}>{within(personName(friendship.person))}</Text> would like to be
                pen friends.
              </Text>
            </View>
            <View style={styles.answers}>
              {deeds.isBusy(friendship.person.id) ? (
                <ActivityIndicator size="small" color={look.inkSoft} />
              ) : (
                <Answers friendship={friendship} deeds={deeds} />
              )}
            </View>
            <RowError text={deeds.errorOf(friendship.person.id)} />
          </Card>
        </Animated.View>
      ))}
    </StillRows>
  )
}

type ButtonProps = { book: Book; onPress: () => void }

/** The way to one's pen friends, with a dot while somebody asks. */
export function PenFriendsButton({ book: { book }, onPress }: ButtonProps) {
  const look = useNotebook()
  if (!book) return null
  const asked = book.incoming.length > 0
  return (
    <View>
      <HeaderAction
        icon="people-outline"
        label={asked ? 'Pen friends, somebody asks' : 'Pen friends'}
        onPress={onPress}
      />
      {asked && <View style={[styles.dot, { backgroundColor: look.amber, borderColor: look.page }]} />}
    </View>
  )
}

const styles = StyleSheet.create({
  // What they stand among leaves the room between them.
  card: { gap: 10, marginBottom: 0 },
  asks: { flexDirection: 'row', alignItems: 'center', gap: 12 },
  answers: { minHeight: 33, flexDirection: 'row', justifyContent: 'flex-end', alignItems: 'center', gap: 10 },
  dot: { position: 'absolute', top: -3, right: -3, width: 12, height: 12, borderWidth: 2, borderRadius: 6 },
})
