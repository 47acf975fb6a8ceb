import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { finder } from '@/core/find-words'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import type { FriendPage } from '@/features/friends/friend-rules'
import { Icon } from '@/ui/icon'
import { Chip } from '@/ui/notebook-kit'
import { Pressable } from '@/ui/pressable'
import { ChipRow, ErrorLine, LinkText, SearchField, SectionLabel } from '@/ui/screen-kit'
import { StillRows } from '@/ui/still-rows'
import { usePeople } from './use-people'

const MOST_OFFERED = 8

type Props = { uid: string; date: string; source: 'day' | 'diary' }

/** Names who was part of a day, out of the person's own Friends book. Without such a book there is nothing to see. */
export const PeopleInDay = ({ uid, date, source }: Props) => <People day={usePeople(uid, date, source)} />

export function People({ day }: { day: ReturnType<typeof usePeople> }) {
  const { date, hasFriends, people, others, failed, add, remove } = day
  const [picking, setPicking] = useState(false)
  const [query, setQuery] = useState('')
  if (!hasFriends) return null

  const pick = (id: string) => {
    setQuery('')
    setPicking(false)
    add(id)
  }
  const isFound = finder(query)
  const offered = others.filter(({ name }) => isFound(name)).slice(0, MOST_OFFERED)
  return (
    <View style={styles.block}>
      <SectionLabel text="People in your day" />
      <ChipRow>
        <StillRows key={date}>
          {people.map((friend) => (
            <PersonChip key={friend.id} friend={friend} onRemove={() => remove(friend.id)} />
          ))}
        </StillRows>
        {!picking && <Chip label="Add someone" icon="add" onPress={() => setPicking(true)} />}
      </ChipRow>
      {picking && (
        <>
          <SearchField
            autoFocus
            value={query}
            onChangeText={setQuery}
            placeholder="Find a name"
            style={[styles.field, people.length > 0 && styles.under]}
          />
          <ChipRow>
            {offered.map(({ id, name }) => (
              <Chip key={id} label={name} onPress={() => pick(id)} />
            ))}
            <LinkText label="Done" onPress={() => setPicking(false)} style={styles.done} />
          </ChipRow>
        </>
      )}
      {failed && <ErrorLine text="That didn't save. Try again." />}
    </View>
  )
}

function PersonChip({ friend: { name }, onRemove }: { friend: FriendPage; onRemove: () => void }) {
  const look = useNotebook()
  return (
    <View style={[styles.person, { backgroundColor: look.raised, borderColor: look.lineStrong }]}>
      <Text numberOfLines={1} style={face(look, 'semibold', 13, styles.name)}>
        {name}
      </Text>
      <Pressable
        role="button"
        aria-label={`Remove ${name}`}
        hitSlop={{ top: 5, bottom: 5, left: 4, right: 4 }}
        onPress={onRemove}
        style={({ pressed }) => [styles.remove, pressed && styles.pressed]}
      >
        <Icon name="close" size={15} color={look.inkSoft} />
      </Pressable>
    </View>
  )
}

const styles = StyleSheet.create({
  block: { marginBottom: 14 },
  person: {
    maxWidth: '100%',
    flexDirection: 'row',
    alignItems: 'center',
    paddingLeft: 12,
    borderWidth: 1,
    borderRadius: 999,
  },
  name: { flexShrink: 1, lineHeight: 17 },
  // The chip's whole end is its button.
  remove: { paddingVertical: 9, paddingLeft: 8, paddingRight: 10 },
  pressed: { opacity: 0.5 },
  field: { marginBottom: 10 },
  under: { marginTop: 10 },
  done: { alignSelf: 'center', marginLeft: 4 },
})
