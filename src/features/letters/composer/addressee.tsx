/*
 * Lets the writer choose who gets the letter: a pen friend, somebody from a circle, or anyone with
 * the link. The choice lies in the letter itself, from where usePart reads its parts back, and
 * only the search text is held here. Each tap changes the letter first and then calls onChange,
 * which carries no value. The address book may come late or fail, and the link can be chosen even
 * so.
 */
import { useEffect, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import type { Person } from '@/core/data/people'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { Icon } from '@/ui/icon'
import { Skeleton } from '@/ui/motion/press'
import { Chip } from '@/ui/notebook-kit'
import { ScrollRow, SearchField } from '@/ui/screen-kit'
import { LoadError } from '@/ui/states'
import { personName } from '../pen-friends/address-book'
import type { Book } from '../pen-friends/use-address-book'
import { BY_LINK, offered, toPerson } from './addressee-rules'
import type { DraftLetter } from './draft-letter'
import { PaperLabel } from './look-choice'
import { usePart } from './use-letter'

/** So many people stand in a row. Whoever knows more finds the others by their names. */
const MOST = 40

type Props = { letter: DraftLetter; book: Book; ink: string; onChange: () => void }

/** Whom the letter is for. */
export function Addressee({ letter, book: { book, load }, ink, onChange }: Props) {
  const look = useNotebook()
  const toId = usePart(letter, 'toId')
  const toName = usePart(letter, 'toName')
  const viaLink = usePart(letter, 'viaLink')
  const isReply = usePart(letter, 'inReplyTo') !== null
  const [typed, setTyped] = useState('')
  // Until the book is there, both lists are empty, so neither groups nor a search field show. In a
  // short list, offered ignores what is typed.
  const { isLong, friends, circleMates } = offered(book ?? { friends: [], circleMates: [] }, typed)
  // True only once a book has come and is empty, so the hint to use a link doesn't show while it
  // is still loading.
  const nobody = book !== null && book.friends.length + book.circleMates.length === 0
  // Looks through the whole book and not the filtered lists, so a search that hides the chosen
  // person doesn't make them unknown.
  const known = [...(book?.friends ?? []), ...(book?.circleMates ?? [])].find(({ id }) => id === toId)
  const name = toName || personName(known)
  // Begun without a connection, it knew only whom it is for. The drafts name them, too.
  useEffect(() => {
    if (known && !toName) letter.change({ toName: personName(known) })
  }, [letter, known, toName])
  const words = face(look, 'regular', 14, { color: ink, lineHeight: 20 })

  const small = face(look, 'medium', 13, { color: ink, opacity: 0.75, lineHeight: 17 })
  // The chosen one stays in the row even beyond MOST. Of 50 people with the chosen one at place
  // 45, the first 40 and that one are shown, at index 40, and "and 9 more" follows. If nobody here
  // is chosen, the index is -1.
  const group = (people: Person[], otherwise: string) => {
    const shown = people.filter(({ id }, place) => place < MOST || id === toId)
    const more = people.length - shown.length
    return (
      <ScrollRow edge={18} chosen={shown.findIndex(({ id }) => id === toId)}>
        {shown.map((person) => (
          <Chip
            key={person.id}
            label={personName(person, otherwise)}
            selected={!viaLink && person.id === toId}
            onPress={() => {
              // The letter is read at the tap, because toPerson compares its present addressee
              // with the new one: the same person keeps inReplyTo, another clears it.
              letter.change(toPerson(letter.letter(), person.id, personName(person, otherwise)))
              onChange()
            }}
          />
        ))}
        {more > 0 && <Text style={small}>and {more} more, by name</Text>}
      </ScrollRow>
    )
  }

  // An addressee who isn't in the book gets a chip of their own. It waits for a name in the draft
  // or for the end of loading, so that somebody who is about to be found doesn't flash up there
  // first.
  return (
    <View style={styles.column}>
      {isReply && toId && (
        <View style={styles.reply}>
          <Icon name="arrow-undo-outline" size={15} color={ink} />
          <Text style={[words, styles.shrinks]}>Writing back to {name}</Text>
        </View>
      )}
      <PaperLabel text="To" ink={ink} />
      {isLong && (
        <SearchField
          small
          placeholder="Find someone"
          autoCapitalize="none"
          autoCorrect={false}
          value={typed}
          onChangeText={setTyped}
        />
      )}
      {toId && !viaLink && !known && (toName || !load.loading) && (
        <View style={styles.row}>
          <Chip selected label={name} />
        </View>
      )}
      {friends.length > 0 && (
        <>
          {circleMates.length > 0 && <Text style={small}>Pen friends</Text>}
          {group(friends, 'friend')}
        </>
      )}
      {circleMates.length > 0 && (
        <>
          <Text style={small}>From your circles</Text>
          {group(circleMates, 'someone')}
        </>
      )}
      {load.loading && <Skeleton width={220} height={34} radius={17} />}
      {load.failed && !book && (
        <LoadError compact title="Couldn't load your pen friends" onRetry={() => void load.reload()} />
      )}
      <View style={styles.row}>
        <Chip
          icon="link-outline"
          label="Anyone, by link"
          selected={viaLink}
          onPress={() => {
            // This clears the person and inReplyTo as well, so the "Writing back" line goes too.
            letter.change(BY_LINK)
            onChange()
          }}
        />
      </View>
      {nobody && !toId && !viaLink && (
        <Text style={words}>
          No pen friends or circles yet, so send it as a link and it will open for whoever you give it to.
        </Text>
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  column: { gap: 6, marginBottom: 8 },
  reply: { flexDirection: 'row', alignItems: 'center', gap: 7 },
  shrinks: { flexShrink: 1 },
  row: { flexDirection: 'row' },
})
