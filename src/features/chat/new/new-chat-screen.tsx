import { type Href, useRouter } from 'expo-router'
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { chatPath } from '@/core/chat-path'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { Avatar } from '@/ui/avatar'
import { tap } from '@/ui/haptics'
import { Icon } from '@/ui/icon'
import { ListPage } from '@/ui/list-page'
import { SkeletonFeed } from '@/ui/motion/press'
import { Card, PageHeader } from '@/ui/notebook-kit'
import { Pressable } from '@/ui/pressable'
import { goBack, SearchField, SectionLabel, useAction } from '@/ui/screen-kit'
import { EmptyState, LoadError } from '@/ui/states'
import { startChat } from '../direct/start-chat'
import { type FoundPerson, usePeopleSearch } from './people-search'

const FAILED = {
  'dm:blocked': "You can't start a conversation with this person.",
  'dm:not_allowed':
    "You can't start a 1-on-1 with this person yet. Direct messages unlock once you've both been journaling regularly. Try a circle in the meantime.",
  otherwise: "Couldn't start this conversation right now.",
}

const nameOf = ({ display_name, username }: FoundPerson) => display_name || username

/** Finds somebody by name, and opens the chat with them. */
export default function NewChat() {
  const router = useRouter()
  const [text, setText] = useState('')
  const { people, isSearching, end, again } = usePeopleSearch(text)
  const action = useAction()

  const start = (person: FoundPerson) => {
    let id = ''
    const begin = async () => {
      const chat = await startChat(person.id)
      if (chat.state === 'ready') id = chat.value
      return chat
    }
    // Whoever goes back from the chat is at their chats again.
    const leave = () =>
      router.replace(
        chatPath({ kind: 'dm', id, title: nameOf(person), peerId: person.id, username: person.username }) as Href,
      )
    return action.run(person.id, begin, { failed: FAILED, feel: 'none', leave })
  }
  return (
    <ListPage
      header={
        <>
          <PageHeader
            title="Start a conversation"
            eyebrow="Find someone by name or @handle"
            onBack={() => goBack('/messages')}
          />
          <View style={styles.search}>
            <SearchField
              autoFocus
              value={text}
              onChangeText={(next) => {
                setText(next)
                action.say(null)
              }}
              busy={isSearching || action.busy !== null}
              editable={action.busy === null}
              placeholder="Search by name or @handle"
            />
            {action.error && <Refused text={action.error} />}
          </View>
        </>
      }
      above={people.length > 0 && <SectionLabel text="People" />}
      data={people}
      renderItem={({ item }) => (
        <PersonRow person={item} isWaiting={action.busy !== null} onPress={() => start(item)} />
      )}
      ListFooterComponent={people.length > 0 ? null : <None isSearching={isSearching} end={end} onRetry={again} />}
    />
  )
}

function Refused({ text }: { text: string }) {
  const look = useNotebook()
  return (
    <View role="alert" style={[styles.refused, { backgroundColor: look.sheet, borderColor: look.line }]}>
      <Icon name="information-circle" size={19} color={look.danger} />
      <Text style={face(look, 'regular', 14.5, { flex: 1, lineHeight: 20 })}>{text}</Text>
    </View>
  )
}

type NoneProps = { isSearching: boolean; end: 'found' | 'failed' | null; onRetry: () => void }

function None({ isSearching, end, onRetry }: NoneProps) {
  if (isSearching) return <SkeletonFeed count={4} />
  if (end === 'failed') return <LoadError title="Couldn't search right now" onRetry={onRetry} />
  if (end === 'found')
    return (
      <EmptyState
        icon="person-outline"
        title="No one found"
        subtitle="Check the spelling, or try their @handle instead."
      />
    )
  return (
    <EmptyState
      icon="chatbubbles-outline"
      title="Message someone new"
      subtitle="Search for a friend by name or @handle to start a private conversation."
    />
  )
}

type RowProps = { person: FoundPerson; isWaiting: boolean; onPress: () => void }

function PersonRow({ person, isWaiting, onPress }: RowProps) {
  const look = useNotebook()
  return (
    <Pressable
      role="button"
      disabled={isWaiting}
      aria-disabled={isWaiting}
      onPress={() => {
        tap()
        onPress()
      }}
      style={isWaiting && styles.waiting}
    >
      <Card style={styles.person}>
        <Avatar url={person.avatar_url} mark={person.avatar_mark} name={nameOf(person)} size={48} />
        <View style={styles.words}>
          <Text numberOfLines={1} style={face(look, 'bold', 16, { lineHeight: 22 })}>
            {nameOf(person)}
          </Text>
          <Text numberOfLines={1} style={face(look, 'regular', 14, { lineHeight: 19, color: look.inkSoft })}>
            {`@${person.username}`}
          </Text>
        </View>
        <Icon name="chatbubble-outline" size={19} color={look.amberText} />
      </Card>
    </Pressable>
  )
}

const styles = StyleSheet.create({
  search: { gap: 10, paddingHorizontal: 18, paddingBottom: 10 },
  refused: { flexDirection: 'row', gap: 10, padding: 12, borderWidth: 1, borderRadius: 12 },
  waiting: { opacity: 0.7 },
  person: { flexDirection: 'row', alignItems: 'center', gap: 12 },
  words: { flex: 1, minWidth: 0 },
})
