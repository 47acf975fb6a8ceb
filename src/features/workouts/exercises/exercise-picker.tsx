/*
 * Lets someone find an exercise by search or muscle group, read how it is done, and add it by
 * name. The typed text and the group belong to the caller and change through its callbacks; the
 * row opened last is kept here. `pickerRows` turns text, group and library into two sets of rows,
 * which become one flat array for the list. Opening a row puts `ExerciseDetail` in place of the
 * list, and going back mounts the list anew at that row.
 */
import { useState } from 'react'
import { StyleSheet, useWindowDimensions, View } from 'react-native'
import { face, kicker, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { tap } from '@/ui/haptics'
import { Icon } from '@/ui/icon'
import { QuietButton } from '@/ui/notebook-kit'
import { Pressable } from '@/ui/pressable'
import { RecyclingList } from '@/ui/recycling-list'
import { Chip, ScrollRow, SearchField, SheetTitle, Soft } from '@/ui/screen-kit'
import { useRoomFor } from '@/ui/use-room'
import { ExerciseDetail } from './exercise-detail'
import { ExercisePhoto } from './exercise-photo'
import type { Library } from './library'
import { loadLibrary } from './library-file'
import { MuscleTags } from './muscle-tags'
import { isSearch, PICKER_GROUPS, type PickerGroup, type PickerRow, pickerRows } from './search'
import { useLibrary } from './use-library'
import { useUntilThere } from './use-until-there'
import { EQUIPMENT_WORD } from './words'

type Props = {
  typed: string
  onType: (text: string) => void
  group: PickerGroup
  onGroup: (group: PickerGroup) => void
  onAdd: (name: string) => void
}

/** With less left above the keyboard, the groups would take the place of what was found. */
const ROOM_FOR_GROUPS = 450

/**
 * An entry of the flat list. A null `row` marks the heading between the two sets, and
 * `getItemType` tells them apart so that a heading's view isn't reused for a row.
 */
type Item = { id: string; row: PickerRow | null }

const itemOf = (row: PickerRow): Item => ({ id: row.name, row })
const MORE: Item = { id: 'more', row: null }

/** Why a search may not have found what there is. */
const WHOLE_LIST = {
  coming: 'More exercises are on their way.',
  away: 'The whole list of exercises comes as soon as you are online.',
  there: null,
}

export function ExercisePicker({ typed, onType, group, onGroup, onAdd }: Props) {
  const library = useLibrary()
  // `loadLibrary` forgets its promise after a failed request, so a later call really asks again.
  // If an answer came but nothing in it could be read, the promise is kept and further calls in
  // this run cost nothing.
  useUntilThere(library.list === 'away', loadLibrary)
  const { height } = useWindowDimensions()
  const roomy = useRoomFor(ROOM_FOR_GROUPS)
  // Going back only sets `open` to false. The row must stay, because the list finds its opening
  // position by it.
  const [seen, setSeen] = useState<{ row: PickerRow; open: boolean } | null>(null)
  const name = typed.trim()
  // A search goes through all groups.
  const chosen = isSearch(typed) ? null : group
  // Null once the list is there, which also removes the footer under a search.
  const wholeList = WHOLE_LIST[library.list]
  // `mine` has the catalogue's names and `more` the rest of the library. Passing the library from
  // the hook makes the rows follow it when it grows during a search.
  const { mine, more } = pickerRows(typed, group, library)
  // The heading goes in only when something follows it. One row in each set makes three items, and
  // `place` below counts the heading as well.
  const items = [...mine.map(itemOf), ...(more.length > 0 ? [MORE, ...more.map(itemOf)] : [])]

  // A search ignores the group, so picking one while searching would change nothing on screen; the
  // text is emptied to let the group show. Text too short to count as a search stays.
  const choose = (choice: PickerGroup) => {
    onGroup(choice)
    if (isSearch(typed)) onType('')
  }

  // Rows without library data never get here, as their photo isn't a button. What gets added is
  // the row's name, not the typed text.
  if (seen?.open && seen.row.db) {
    const { row } = seen
    return (
      <ExerciseDetail
        name={row.name}
        x={seen.row.db}
        bodyweight={row.bodyweight}
        onAdd={() => onAdd(row.name)}
        onBack={() => setSeen({ row, open: false })}
      />
    )
  }
  // Back from how an exercise is done, the list opens there again.
  const place = items.findIndex(({ id }) => id === seen?.row.name)
  // `place` is -1 before any row was opened, or when that row has left the list; `Math.max` then
  // opens it at the top. The height is a share of the window, 576 of 800, so it doesn't jump with
  // the number of results.
  return (
    <View style={[styles.room, { height: 0.72 * height }]}>
      <View style={styles.head}>
        <SheetTitle text="Add an exercise" />
        <View style={styles.search}>
          <SearchField
            value={typed}
            onChangeText={onType}
            maxLength={80}
            placeholder="Search, or type your own"
            style={styles.field}
          />
          <QuietButton label="Add" disabled={name === ''} onPress={() => onAdd(name)} />
        </View>
        {roomy && (
          <ScrollRow edge={20} label="Muscle group">
            {PICKER_GROUPS.map((choice) => (
              <Chip key={choice} label={choice} selected={choice === chosen} onPress={() => choose(choice)} />
            ))}
          </ScrollRow>
        )}
      </View>
      <RecyclingList
        data={items}
        initialScrollIndex={Math.max(0, place)}
        getItemType={({ row }) => (row ? 'row' : 'heading')}
        renderItem={({ item: { row } }) =>
          row ? (
            <ExerciseRow row={row} onAdd={() => onAdd(row.name)} onOpen={() => setSeen({ row, open: true })} />
          ) : (
            <MoreHeading />
          )
        }
        ListEmptyComponent={<Soft text={nothingFound(name, library)} style={styles.nothing} />}
        ListFooterComponent={
          isSearch(typed) && wholeList ? (
            <View aria-live="polite">
              <Soft text={wholeList} style={styles.nothing} />
            </View>
          ) : null
        }
        contentContainerStyle={styles.list}
      />
    </View>
  )
}

/**
 * Gets the trimmed name, the same one that Add passes on. While the list isn't there the sentence
 * says "yet", since the exercise may still turn up.
 */
const nothingFound = (name: string, { list }: Library) =>
  `Nothing by that name${list === 'there' ? '' : ' yet'}. Tap Add to keep "${name}" as your own.`

function MoreHeading() {
  const look = useNotebook()
  return (
    <Text role="heading" aria-level={3} style={[kicker(look), styles.more]}>
      More exercises
    </Text>
  )
}

type RowProps = { row: PickerRow; onAdd: () => void; onOpen: () => void }

/**
 * Two separate buttons share a row: the photo opens the explanation, the rest adds the exercise.
 * Without `db` there is nothing to explain, so the photo is plain and the equipment and muscles
 * are left out.
 */
function ExerciseRow({ row: { name, bodyweight, db }, onAdd, onOpen }: RowProps) {
  const look = useNotebook()
  const kit = db && EQUIPMENT_WORD[bodyweight ? 'none' : db.equipment]
  // Made once for both places below. It gets no label, because the button around it says "How to
  // do" with the name.
  const photo = <ExercisePhoto id={db?.id} size={54} bodyweight={bodyweight} />
  return (
    <View style={[styles.row, { borderBottomColor: look.line }]}>
      {db ? (
        <Pressable
          role="button"
          aria-label={`How to do ${name}`}
          onPress={() => {
            tap()
            onOpen()
          }}
        >
          {photo}
        </Pressable>
      ) : (
        photo
      )}
      <Pressable
        role="button"
        aria-label={kit ? `Add ${name}, ${kit}` : `Add ${name}`}
        onPress={onAdd}
        style={styles.add}
      >
        <View style={styles.words}>
          <Text numberOfLines={3} style={face(look, 'semibold', 15.5, styles.name)}>
            {name}
          </Text>
          {kit && <Soft size={13} text={kit} />}
          {db && <MuscleTags x={db} max={2} />}
        </View>
        <Icon name="add-circle-outline" size={24} color={look.amber} />
      </Pressable>
    </View>
  )
}

const styles = StyleSheet.create({
  // The keyboard takes its room from the list.
  room: { flexShrink: 1 },
  head: { paddingHorizontal: 20, gap: 12, paddingBottom: 8 },
  search: { flexDirection: 'row', alignItems: 'center', gap: 10 },
  field: { flex: 1 },
  list: { paddingHorizontal: 20, paddingBottom: 24 },
  nothing: { paddingVertical: 18 },
  more: { paddingTop: 22, paddingBottom: 6 },
  row: { flexDirection: 'row', alignItems: 'center', gap: 12, paddingVertical: 10, borderBottomWidth: 1 },
  add: { flex: 1, flexDirection: 'row', alignItems: 'center', gap: 10 },
  words: { flex: 1, gap: 4 },
  name: { lineHeight: 20 },
})
