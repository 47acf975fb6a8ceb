/*
 * Draws the sheet in which one thing is put on a shelf by hand or from a catalogue's hit. What is
 * typed, searched and saved lives in `useAddForm`; the sheet lays out that state and hands each
 * press and each edit back to it. While a search runs or has found something, `Hits` offers rows
 * to pick from. A picked hit is then shown by `Chosen` until it is dropped.
 */
import { StyleSheet, View } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { tap } from '@/ui/haptics'
import { Icon } from '@/ui/icon'
import { Sheet } from '@/ui/motion-kit'
import { Chip, PrintedButton } from '@/ui/notebook-kit'
import { Pressable } from '@/ui/pressable'
import { useIntoView } from '@/ui/screen/use-into-view'
import { ChipRow, Field, OtherDay, ScrollRow, SectionLabel, SheetTitle, Soft } from '@/ui/screen-kit'
import { Cover } from '../cover'
import type { LibraryItem } from '../item-rules'
import { type Niche, nicheIcon, nicheLabel, SUGGESTED_NICHES } from '../shelf-names'
import { StatusChips } from '../status-chips'
import { type CatalogueHit, providerLabel } from './catalogue-rules'
import { HitLine } from './hit-line'
import { useAddForm } from './use-add-form'

/** Between the sheet's edge and what it holds. */
const EDGE = 20

/**
 * `uid`, `items` and `onClose` are only passed on to the form; the sheet itself reads just `shelf`
 * and `find`.
 */
type Props = {
  uid: string
  /** The shelf on which it stands open. */
  shelf?: Niche
  /** Everything on a person's shelves. */
  items: readonly LibraryItem[]
  /** Null: closed. A text opens it with that title, an empty one as it was left. */
  find: string | null
  /**
   * Closing the sheet calls `form.close`, not this directly, so the form has its say first.
   */
  onClose: () => void
}

/** Puts one thing on any shelf, with whatever is known of it. */
export function AddSheet({ uid, shelf, items, find, onClose }: Props) {
  // Called while the sheet is closed too, as a hook must run on each render; `find` being null
  // tells the form so.
  const form = useAddForm({ uid, shelf, items, find, onClose })
  const { typed } = form
  // A shelf outside the suggested ones would have no chip of its own. The test on `shelf` in here
  // also lets TypeScript know on the next line that it is set.
  const isOwn = shelf && !SUGGESTED_NICHES.some(({ niche }) => niche === shelf)
  const own = isOwn ? [{ niche: shelf, label: nicheLabel(shelf), icon: nicheIcon(shelf) }] : []
  // The person's own shelf stands first, so it is in view without scrolling.
  const shelves = [...own, ...SUGGESTED_NICHES]
  // A chip counts as selected only while the field for an own shelf is blank, spaces included, and
  // pressing one empties that field, so the two never both seem chosen. Shelf and title go through
  // setters of their own, the other fields through `form.change`. Hits and the chosen thing are
  // drawn for `form.niche`, and for the chip's niche where that is missing.
  return (
    <Sheet
      visible={find !== null}
      onClose={form.close}
      error={form.error}
      foot={<PrintedButton label="Add it" loading={form.busy} onPress={form.add} />}
    >
      <SheetTitle text="Add to your library" />
      <OtherDay day={form.day} />
      <View style={styles.shelves}>
        <ScrollRow edge={EDGE} label="Shelf" chosen={shelves.findIndex(({ niche }) => niche === typed.niche)}>
          {shelves.map(({ niche, label, icon }) => (
            <Chip
              key={niche}
              icon={icon}
              label={label}
              selected={niche === typed.niche && !typed.ownShelf.trim()}
              onPress={() => form.setShelf({ niche, ownShelf: '' })}
            />
          ))}
        </ScrollRow>
      </View>
      <Field
        label="Or your own shelf"
        value={typed.ownShelf}
        onChangeText={(ownShelf) => form.setShelf({ ownShelf })}
        maxLength={30}
        editable={!form.busy}
      />
      <Field
        label="What is it called"
        value={typed.title}
        onChangeText={form.setTitle}
        maxLength={200}
        editable={!form.busy}
      />
      {(form.searching || form.hits.length > 0) && (
        <Hits hits={form.hits} searching={form.searching} niche={form.niche ?? typed.niche} onPick={form.pick} />
      )}
      {typed.hit && (
        <Chosen hit={typed.hit} niche={form.niche ?? typed.niche} onDrop={() => form.change({ hit: null })} />
      )}
      {form.titles.length > 0 && (
        <View style={styles.block}>
          <SectionLabel text="Others call it" />
          <ChipRow>
            {form.titles.map((title) => (
              <Chip key={title} oneLine label={title} onPress={() => form.pickTitle(title)} />
            ))}
          </ChipRow>
        </View>
      )}
      <Field
        label="Who made it, optional"
        value={typed.creator}
        onChangeText={(creator) => form.change({ creator })}
        maxLength={120}
        editable={!form.busy}
      />
      <View style={styles.block}>
        <StatusChips edge={EDGE} chosen={typed.status} onChoose={(status) => form.change({ status })} />
      </View>
      <Field
        label="A note, optional"
        value={typed.note}
        onChangeText={(note) => form.change({ note })}
        maxLength={4000}
        editable={!form.busy}
        multiline
      />
      {form.isRestored && <Soft size={13} text="Your unsaved words from last time are back." />}
    </Sheet>
  )
}

/**
 * `hits` may be empty here, but only while `searching` is true: the sheet leaves the block out
 * otherwise.
 */
type HitsProps = { hits: CatalogueHit[]; searching: boolean; niche: Niche; onPick: (hit: CatalogueHit) => void }

/**
 * During a new search the rows of the last one may still stand under "Searching…". The heading
 * goes by the first hit's source alone.
 */
function Hits({ hits, searching, niche, onPick }: HitsProps) {
  const [first] = hits
  // A phone with its keyboard up shows little below the title.
  const view = useIntoView(first !== undefined)
  // The key joins source and id, since two catalogues may use the same id for different things.
  return (
    <View ref={view} style={styles.block}>
      <SectionLabel text={searching || !first ? 'Searching…' : `From ${providerLabel(first.source)}`} />
      <ScrollRow atTop edge={EDGE} gap={10}>
        {hits.map((hit) => (
          <HitLine
            key={`${hit.source} ${hit.externalId}`}
            hit={hit}
            niche={niche}
            onPress={() => {
              tap()
              onPick(hit)
            }}
          />
        ))}
      </ScrollRow>
    </View>
  )
}

/** The thing that was taken from a catalogue. */
function Chosen({ hit, niche, onDrop }: { hit: CatalogueHit; niche: Niche; onDrop: () => void }) {
  const look = useNotebook()
  // Named in both wordings below: with a picture the line speaks of the cover, without one of the
  // entry itself.
  const from = providerLabel(hit.source)
  // Dropping sets only the form's `hit` to null, which takes this block away.
  return (
    <View style={[styles.block, styles.chosen]}>
      <Cover quiet url={hit.coverUrl} niche={niche} width={36} height={52} radius={6} />
      <Text style={[styles.from, face(look, 'medium', 14, { lineHeight: 19 })]}>
        {hit.coverUrl ? `With its cover from ${from}` : `As ${from} has it`}
      </Text>
      <Pressable
        role="button"
        aria-label="Do not use this cover"
        hitSlop={12}
        onPress={() => {
          tap()
          onDrop()
        }}
      >
        <Icon name="close" size={20} color={look.inkSoft} />
      </Pressable>
    </View>
  )
}

/**
 * `from` takes all the width that is left, which pushes the closing cross to the far edge.
 */
const styles = StyleSheet.create({
  shelves: { marginTop: 12, marginBottom: 14 },
  block: { marginBottom: 14 },
  chosen: { flexDirection: 'row', alignItems: 'center', gap: 12 },
  from: { flex: 1 },
})
