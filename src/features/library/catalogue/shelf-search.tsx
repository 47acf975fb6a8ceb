import { useEffect, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { cutText } from '@/core/cut-text'
import { sentAgain } from '@/core/data/last-press'
import { pressOnce } from '@/core/data/presses'
import { useToday } from '@/core/day/use-today'
import { Gliding } from '@/ui/motion-kit'
import { onceStill } from '@/ui/once-still'
import { ErrorLine, LinkText, SearchField, SectionLabel, Soft, useAction } from '@/ui/screen-kit'
import type { LibraryItem, LibraryStatus } from '../item-rules'
import { addItem } from '../items-store'
import { libraryWords } from '../save-words'
import { type Niche, nicheLabel } from '../shelf-names'
import { openThing } from '../shelves/open-thing'
import { type CatalogueHit, fieldsOf, isOfHit, providerHintForNiche, providerLabel } from './catalogue-rules'
import { HitTile } from './hit-tile'
import { JustAdded } from './just-added'
import { useCatalogueSearch } from './use-catalogue-search'

type Props = {
  uid: string
  niche: Niche
  /** Everything on a person's shelves, this one and the others. */
  items: readonly LibraryItem[]
  onMove: (item: LibraryItem, to: LibraryStatus) => unknown
}

/** Looks in the shelf's catalogue; a tap on what was found puts it on the shelf. */
export function ShelfSearch({ uid, niche, items, onMove }: Props) {
  const today = useToday()
  const [text, setText] = useState('')
  const { hits, searching } = useCatalogueSearch(niche, text)
  const [added, setAdded] = useState<LibraryItem | null>(null)
  const addedNow = items.find(({ id }) => id === added?.id)
  /** It has been among the things of the shelves: once it isn't any more, it was taken off. */
  const [listed, setListed] = useState<string | null>(null)
  if (addedNow && addedNow.id !== listed) setListed(addedNow.id)
  /** Put on the shelf just now, and what was searched for: the results stay while somebody goes on with them. */
  const [fresh, setFresh] = useState<{ item: LibraryItem; search: string } | null>(null)
  const action = useAction({ perKey: true })

  // What was typed on a slow line meanwhile is the next search.
  const isOver = (text === '' || text === fresh?.search) && action.busy === null && action.error === null
  useEffect(() => {
    if (!fresh || !isOver) return
    return onceStill(() => {
      setText('')
      setAdded(fresh.item)
      setFresh(null)
    })
  }, [fresh, isOver])

  const title = text.trim()
  const isLong = title.length >= 2
  const source = providerHintForNiche(niche)

  const change = (typed: string) => {
    setText(typed)
    action.say(null)
    if (!typed.trim()) return
    setAdded(null)
    setFresh(null)
  }
  const put = (key: string, fields: Parameters<typeof addItem>[1]) => {
    // What was found has an id of its own, by which the press wouldn't know that it has arrived.
    const write = (id: string) => sentAgain(() => addItem(uid, fields, { id, today }))
    const send = async () => {
      const answer = await pressOnce(`shelve ${uid} ${niche} ${fields.title}`, 'library_items', write, () =>
        put(key, fields),
      )
      if (answer.state === 'ready' && answer.value.external_id) setFresh({ item: answer.value, search: text })
      else if (answer.state === 'ready') {
        // Whoever adds something by hand is done with the results, and types the next title.
        setText((typed) => (typed === text ? '' : typed))
        setAdded(answer.value)
        setFresh(null)
      }
      return answer
    }
    const offline = `Could not add ${cutText(fields.title, 60)}. Check your connection and try again.`
    void action.run(key, send, { failed: { ...libraryWords(), offline } })
  }
  const pick = (hit: CatalogueHit) => {
    const shelved = items.find((item) => isOfHit(item, hit))
    if (!shelved) return put(hit.externalId, { ...fieldsOf(hit, niche), niche, title: hit.title, status: 'interested' })
    openThing(shelved.id)
  }

  return (
    <Gliding style={styles.search}>
      <SearchField
        placeholder={`Search ${nicheLabel(niche).toLowerCase()}`}
        value={text}
        onChangeText={change}
        busy={searching}
        maxLength={200}
      />
      <Soft
        size={13}
        text={`Covers from ${providerLabel(source)}${source === 'wikipedia' ? '' : ', with Wikipedia as backup'}`}
        style={styles.from}
      />
      <ErrorLine text={action.error} />
      {/* Whoever is looking for the next one by now taps what was found: nothing pushes that away. */}
      {added && !title && (addedNow || added.id !== listed) && (
        <JustAdded item={addedNow ?? added} onMove={onMove} onClose={() => setAdded(null)} />
      )}
      {hits.length > 0 && (
        <View style={styles.found}>
          <SectionLabel text="Tap to add" />
          <View style={styles.hits}>
            {hits.map((hit) => (
              <View key={`${hit.source} ${hit.externalId}`} style={styles.hit}>
                <HitTile
                  hit={hit}
                  niche={niche}
                  line={[hit.creator, hit.year].filter(Boolean).join(' · ')}
                  width="100%"
                  isShelved={items.some((item) => isOfHit(item, hit))}
                  busy={action.isBusy(hit.externalId)}
                  onPress={() => pick(hit)}
                />
              </View>
            ))}
          </View>
        </View>
      )}
      {isLong && !searching && (
        <View style={styles.byHand}>
          {hits.length === 0 && (
            <Soft text="Nothing found for that. The catalogues can be down, so adding it by hand is never worse." />
          )}
          <LinkText
            icon="add"
            label={`Add ${title} by hand`}
            disabled={action.isBusy('by hand')}
            onPress={() => put('by hand', { niche, title, status: 'interested' })}
          />
        </View>
      )}
    </Gliding>
  )
}

const styles = StyleSheet.create({
  search: { marginBottom: 14 },
  from: { marginTop: 7, marginLeft: 2 },
  found: { marginTop: 10 },
  hits: { flexDirection: 'row', flexWrap: 'wrap', marginHorizontal: -5, rowGap: 14 },
  hit: { width: '33.33%', paddingHorizontal: 5 },
  byHand: { gap: 8, marginTop: 14 },
})
