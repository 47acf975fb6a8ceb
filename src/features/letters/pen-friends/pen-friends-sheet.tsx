import type { ReactNode } from 'react'
import { ActivityIndicator, StyleSheet, View } from 'react-native'
import type { Person } from '@/core/data/people'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { hasPath } from '@/core/paths'
import { Avatar } from '@/ui/avatar'
import { tap } from '@/ui/haptics'
import { Icon } from '@/ui/icon'
import { ListPage } from '@/ui/list-page'
import { Sheet } from '@/ui/motion-kit'
import { Card, InkAction, PageHeader } from '@/ui/notebook-kit'
import { useHasJustMoved } from '@/ui/once-still'
import { Pressable } from '@/ui/pressable'
import { go, SectionLabel, Soft } from '@/ui/screen-kit'
import { useOnceStill } from '@/ui/use-once-still'
import { type Friendship, personName } from './address-book'
import { type PenFriendRow, penFriendRows } from './pen-friend-rows'
import type { Book } from './use-address-book'
import { type PenFriends, usePenFriends } from './use-pen-friends'

type Props = {
  visible: boolean
  book: Book
  onClose: () => void
  onWrite: (person: Person) => void
}

/** One's pen friends, who asks to be one, and whom one could ask. */
export function PenFriendsSheet({ visible, ...page }: Props) {
  const deeds = usePenFriends(page.book, visible)
  return (
    <Sheet full label="Pen friends" visible={visible} onClose={page.onClose}>
      <PenFriendsPage {...page} deeds={deeds} />
    </Sheet>
  )
}

function PenFriendsPage({ book, deeds, onClose, onWrite }: Omit<Props, 'visible'> & { deeds: PenFriends }) {
  // Whoever is answered goes to another place, and so do all below.
  const now = book.book ? penFriendRows(book.book) : undefined
  const shown = useOnceStill(now)
  const isThere = (row: PenFriendRow) => !!now?.some(({ id, kind }) => id === row.id && kind === row.kind)
  return (
    <ListPage
      header={<PageHeader title="Pen friends" onClose={onClose} />}
      load={book.load}
      failed="Couldn't load your pen friends"
      error={deeds.error}
      above={
        <Soft
          text="Pen friends can write to each other any time. Anyone you share a circle with can already get your letters."
          style={styles.above}
        />
      }
      data={shown ?? []}
      getItemType={({ kind }) => kind}
      ItemSeparatorComponent={Gap}
      renderItem={({ item }) => (
        <Row
          row={item}
          deeds={deeds}
          isThere={isThere(item)}
          onWrite={onWrite}
          onProfile={(username) => {
            onClose()
            go(`/u/${username}`)
          }}
        />
      )}
      empty={{
        icon: 'people-outline',
        title: 'No pen friends yet',
        subtitle: 'Ask someone from their profile, or join a circle and write to the people in it.',
      }}
    />
  )
}

type RowProps = {
  row: PenFriendRow
  deeds: PenFriends
  isThere: boolean
  onWrite: (person: Person) => void
  onProfile: (username: string) => void
}

function Row({ row, deeds, isThere, onWrite, onProfile }: RowProps) {
  const look = useNotebook()
  const hasJustMoved = useHasJustMoved()
  if (row.kind === 'label') return <SectionLabel text={row.text} />
  const { kind, person } = row
  const name = personName(person)
  const write = (
    <InkAction
      quiet={kind === 'mate'}
      icon={kind === 'mate' ? undefined : 'create-outline'}
      label="Write"
      spoken={`Write to ${name}`}
      onPress={() => onWrite(person)}
    />
  )
  return (
    // What a friend's row opens can be left again.
    <View style={hasJustMoved && kind !== 'friend' && styles.shut}>
      <PersonRow
        person={person}
        busy={deeds.isBusy(person.id) || !isThere}
        beside={kind === 'asks' ? 180 : 130}
        onPress={kind === 'friend' && person.username && hasPath('/u/x') ? () => onProfile(person.username) : undefined}
      >
        {kind === 'asks' && <Answers friendship={row.friendship} deeds={deeds} />}
        {kind === 'friend' && (
          <>
            {write}
            <Pressable
              role="button"
              aria-label={`Stop being pen friends with ${name}`}
              hitSlop={12}
              onPress={() => deeds.stop(row.friendship)}
              style={({ pressed }) => pressed && styles.pressed}
            >
              <Icon name="ellipsis-horizontal" size={20} color={look.inkSoft} />
            </Pressable>
          </>
        )}
        {kind === 'asked' && (
          <InkAction
            quiet
            label="Withdraw"
            spoken={`Withdraw your request to ${name}`}
            onPress={() => deeds.withdraw(row.friendship)}
          />
        )}
        {kind === 'mate' && (
          <>
            {write}
            {!!person.username && (
              <InkAction
                icon="person-add-outline"
                label="Ask"
                spoken={`Ask ${name} to be pen friends`}
                onPress={() => deeds.ask(person)}
              />
            )}
          </>
        )}
      </PersonRow>
    </View>
  )
}

/** "Not now" and "Accept". */
export function Answers({ friendship, deeds }: { friendship: Friendship; deeds: PenFriends }) {
  const name = personName(friendship.person)
  return (
    <>
      <InkAction quiet label="Not now" spoken={`Not now, ${name}`} onPress={() => deeds.answer(friendship, false)} />
      <InkAction
        icon="checkmark"
        label="Accept"
        spoken={`Accept ${name}`}
        onPress={() => deeds.answer(friendship, true)}
      />
    </>
  )
}

type PersonRowProps = {
  person: Person
  busy: boolean
  /** With less room for the name the buttons stand below it. */
  beside: number
  onPress?: () => void
  children: ReactNode
}

function PersonRow({ person, busy, beside, onPress, children }: PersonRowProps) {
  const look = useNotebook()
  const name = personName(person)
  return (
    <Card style={styles.card}>
      <Pressable
        role={onPress ? 'link' : undefined}
        disabled={!onPress}
        onPress={() => {
          tap()
          onPress?.()
        }}
        style={({ pressed }) => [styles.person, { flexBasis: beside }, pressed && styles.pressed]}
      >
        <Avatar url={person.avatar_url} mark={person.avatar_mark} name={name} size={40} />
        <View style={styles.words}>
          <Text numberOfLines={2} style={face(look, 'semibold', 15, { lineHeight: 21 })}>
            {name}
          </Text>
          {!!person.username && (
            <Text numberOfLines={1} style={face(look, 'regular', 13, { color: look.inkSoft, lineHeight: 18 })}>
              @{person.username}
            </Text>
          )}
        </View>
      </Pressable>
      {/* What it waits for keeps its room, so that the name beside it doesn't move. */}
      <View>
        <View style={[styles.controls, busy && styles.hidden]}>{children}</View>
        {busy && <ActivityIndicator size="small" color={look.inkSoft} style={StyleSheet.absoluteFill} />}
      </View>
    </Card>
  )
}

const Gap = () => <View style={styles.gap} />

const styles = StyleSheet.create({
  above: { marginBottom: 10 },
  gap: { height: 8 },
  card: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', justifyContent: 'flex-end', gap: 10 },
  person: { flexGrow: 1, flexShrink: 1, flexDirection: 'row', alignItems: 'center', gap: 12 },
  words: { flex: 1 },
  controls: { flexDirection: 'row', alignItems: 'center', gap: 10 },
  hidden: { opacity: 0, pointerEvents: 'none' },
  pressed: { opacity: 0.6 },
  shut: { pointerEvents: 'none' },
})
