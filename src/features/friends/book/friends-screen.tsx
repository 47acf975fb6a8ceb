import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { within } from '@/core/cut-text'
import { useLoad } from '@/core/data/use-load'
import { dateWords } from '@/core/date-words'
import { useToday } from '@/core/day/use-today'
import { isoDay } from '@/core/days'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { useUserId } from '@/core/session/session'
import { tap } from '@/ui/haptics'
import { Icon } from '@/ui/icon'
import { ListPage } from '@/ui/list-page'
import { Card, CardHead, PageHeader, PrintedButton, Rule } from '@/ui/notebook-kit'
import { Pressable } from '@/ui/pressable'
import { go, goBack, SearchField, SectionLabel, Soft } from '@/ui/screen-kit'
import type { FriendPage } from '../friend-rules'
import { listFriends } from '../friends-store'
import { bookOf } from './book-rules'
import { FriendRow } from './friend-row'
import { NOT_READY } from './not-ready'

const open = (page: FriendPage) => go(`/friend/${page.id}`)

/** The people who matter to somebody, by name, with the birthdays that come next. */
export default function FriendsScreen() {
  const uid = useUserId()
  const today = useToday()
  const load = useLoad(uid && `friends:${uid}`, () => listFriends(uid), ['friend_pages'], 'friends')
  const [query, setQuery] = useState('')
  const [showsPutAway, setShowsPutAway] = useState(false)

  const pages = load.data?.state === 'ready' ? load.data.value : null
  const { everyone, found, birthdays, putAway } = bookOf(pages ?? [], query, today)
  const add = () => go('/friend-edit')
  const isEmpty = everyone.length + putAway.length === 0

  return (
    <ListPage
      header={<PageHeader title="Friends book" onBack={() => goBack('/')} />}
      load={load}
      failed="Couldn't load your Friends book"
      keyboardShouldPersistTaps="handled"
      data={found}
      renderItem={({ item }) => <FriendRow page={item} onPress={() => open(item)} />}
      above={
        <>
          <Soft text="Only you can see this book. Nobody is told when you add them." style={styles.intro} />
          {load.data?.state === 'missing' && (
            <Card>
              <Soft text={NOT_READY} />
            </Card>
          )}
          {!isEmpty && (
            <>
              <PrintedButton label="Add a friend" icon="person-add-outline" onPress={add} />
              {birthdays.length > 0 && <Birthdays pages={birthdays} />}
              <SectionLabel text="Everyone" right={String(everyone.length)} />
              <SearchField value={query} onChangeText={setQuery} placeholder="Find a name" />
              {found.length === 0 && query.trim() !== '' && (
                <Soft text="Nobody by that name yet." style={styles.nobody} />
              )}
            </>
          )}
        </>
      }
      ListFooterComponent={
        putAway.length > 0 ? (
          <View>
            <SectionLabel
              text="Put away"
              right={String(putAway.length)}
              open={showsPutAway}
              onPress={() => {
                tap()
                setShowsPutAway(!showsPutAway)
              }}
            />
            <Soft text="People you've put away. Their pages are kept." style={styles.intro} />
            {showsPutAway &&
              putAway.map((page) => <FriendRow key={page.id} page={page} faint onPress={() => open(page)} />)}
          </View>
        ) : null
      }
      empty={
        pages !== null &&
        isEmpty && {
          icon: 'people-outline',
          title: 'Who matters to you?',
          subtitle: 'Keep their birthday, how you met and what you notice about them over time.',
          action: { label: 'Add a friend', onPress: add },
        }
      }
    />
  )
}

/** The next three within a month. */
function Birthdays({ pages }: { pages: { page: FriendPage; on: Date }[] }) {
  const look = useNotebook()
  return (
    <Card style={styles.birthdays}>
      <CardHead title="Birthdays coming up" />
      {pages.map(({ page, on }, at) => (
        <View key={page.id} style={at === 0 && styles.first}>
          {at > 0 && <Rule />}
          <Pressable
            role="button"
            onPress={() => open(page)}
            style={({ pressed }) => [styles.row, pressed && { opacity: 0.7 }]}
          >
            <Text style={face(look, 'medium', 15, { flex: 1, lineHeight: 21 })}>
              {`${within(page.name)}, ${dateWords(isoDay(on), 'longDay')}`}
            </Text>
            <Icon name="chevron-forward" size={16} color={look.inkSoft} />
          </Pressable>
        </View>
      ))}
    </Card>
  )
}

const styles = StyleSheet.create({
  intro: { marginBottom: 14 },
  birthdays: { marginTop: 14 },
  row: { flexDirection: 'row', alignItems: 'center', gap: 10, minHeight: 44, paddingVertical: 11 },
  first: { marginTop: -11 },
  nobody: { marginTop: 12 },
})
