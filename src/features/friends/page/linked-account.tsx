import { useState } from 'react'
import { ActivityIndicator, StyleSheet, View } from 'react-native'
import { finder } from '@/core/find-words'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { hasPath } from '@/core/paths'
import { personName } from '@/features/letters/pen-friends/address-book'
import { useAddressBook } from '@/features/letters/pen-friends/use-address-book'
import { CardHead, QuietButton } from '@/ui/notebook-kit'
import { PlacedCards } from '@/ui/placed-cards'
import { Pressable } from '@/ui/pressable'
import { ErrorLine, go, LinkText, SearchField, Soft, useAction } from '@/ui/screen-kit'
import type { FriendPage } from '../friend-rules'
import { ALREADY_LINKED, linkFriend, NOT_LINKABLE, unlinkFriend } from '../friends-store'

type Props = { uid: string; page: FriendPage; put: (part: Partial<FriendPage>) => void }

/** Links the page to the person's own account, for letters and messages. They are never told. */
export function LinkedAccount({ uid, page, put }: Props) {
  const look = useNotebook()
  const { book } = useAddressBook(uid)
  const action = useAction()
  const [picks, setPicks] = useState(false)
  const [query, setQuery] = useState('')
  const people = book ? [...book.friends, ...book.circleMates] : []
  const linked = people.find(({ id }) => id === page.linked_user_id)

  if (page.linked_user_id) {
    return (
      <View style={styles.linked}>
        <CardHead title="On Wendlow" />
        <Soft text={linked ? `Linked to @${linked.username}.` : 'Linked to a Wendlow account.'} />
        <View style={styles.buttons}>
          {hasPath('/letters') && (
            <QuietButton
              label="Write a letter"
              icon="mail-outline"
              onPress={() => go(`/letters?to=${page.linked_user_id}`)}
            />
          )}
          <PlacedCards
            place="person"
            order={['message']}
            facts={{ uid, personId: page.linked_user_id, username: linked?.username ?? '', name: page.name }}
          />
          <QuietButton
            label="Unlink"
            disabled={action.busy !== null}
            onPress={() =>
              void action.run('unlink', () => unlinkFriend(page.id), {
                failed: "That didn't change. Try again.",
                feel: 'tap',
                after: () => put({ linked_user_id: null }),
              })
            }
          />
        </View>
        <ErrorLine text={action.error} />
      </View>
    )
  }
  if (people.length === 0) return null
  if (!picks) {
    return (
      <QuietButton label="Are they on Wendlow?" icon="link-outline" style={styles.ask} onPress={() => setPicks(true)} />
    )
  }
  const isFound = finder(query)
  const found = people.filter((person) => isFound(personName(person), person.username))
  return (
    <View style={styles.section}>
      <Soft text="Linking lets you open your letters and messages from their page. They are not told, and they can never see this page." />
      <SearchField value={query} onChangeText={setQuery} placeholder="Your pen friends and circle mates" />
      {found.length === 0 && <Soft text="Nobody by that name yet." />}
      {found.slice(0, 8).map((person) => (
        <Pressable
          key={person.id}
          role="button"
          disabled={action.busy !== null}
          onPress={() =>
            void action.run(person.id, () => linkFriend(page.id, person.id), {
              failed: {
                [ALREADY_LINKED]: 'You already have a page linked to them.',
                [NOT_LINKABLE]: "That person can't be linked to this page.",
                otherwise: "That didn't save. Try again.",
              },
              after: () => {
                setPicks(false)
                put({ linked_user_id: person.id })
              },
            })
          }
          style={({ pressed }) => [styles.person, (pressed || action.busy !== null) && { opacity: 0.7 }]}
        >
          <Text numberOfLines={1} style={face(look, 'medium', 15, { lineHeight: 21, flexShrink: 1 })}>
            {personName(person)}
          </Text>
          <Text numberOfLines={1} style={face(look, 'regular', 13, { lineHeight: 18, color: look.inkSoft })}>
            {`@${person.username}`}
          </Text>
          {action.busy === person.id && <ActivityIndicator size="small" color={look.inkSoft} />}
        </Pressable>
      ))}
      <ErrorLine text={action.error} />
      <LinkText tone="quiet" label="Not now" disabled={action.busy !== null} onPress={() => setPicks(false)} />
    </View>
  )
}

const styles = StyleSheet.create({
  linked: { marginTop: 18 },
  section: { marginTop: 18, gap: 8 },
  ask: { marginTop: 14, alignSelf: 'flex-start' },
  buttons: { flexDirection: 'row', flexWrap: 'wrap', gap: 10 },
  person: { flexDirection: 'row', alignItems: 'center', gap: 8, minHeight: 44 },
})
