/*
 * Shows the strip of a day's photos with a tile for adding more, and below it how the adding goes.
 * All state of loading and adding comes in through `strip`; only the wording and the look are
 * decided here. A strip that is missing hides the whole section, while one that failed to load
 * keeps the heading and offers another try.
 */
import { ScrollView, StyleSheet, View } from 'react-native'
import { useNow } from '@/core/day/use-today'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { hasMouse } from '@/platform/pointer'
import { Icon } from '@/ui/icon'
import { PressableScale } from '@/ui/motion/press'
import { opening } from '@/ui/screen/open-path'
import { SectionLabel } from '@/ui/screen-kit'
import { LoadError } from '@/ui/states'
import type { DayPhotoRow } from '../photos/day-photos-store'
import { MemoryImage } from '../photos/private-image'
import type { PhotoStrip } from './use-photo-strip'

/**
 * The hour on the phone's own clock from which today's photos are asked for, until midnight.
 */
const EVENING = 18

/** The photos that somebody keeps with a day, and the way to add more. */
export function DayPhotos({ strip, isToday }: { strip: PhotoStrip; isToday: boolean }) {
  const look = useNotebook()
  // Read before the early return below, as React needs the same hooks to run on every render.
  const evening = new Date(useNow()).getHours() >= EVENING
  if (strip.missing) return null

  const { photos, progress, said } = strip
  // Also what a screen reader says for the small tile, which shows just "Add". The evening wording
  // needs an empty strip, today's page and an hour of 18 or later.
  const label =
    photos.length > 0 ? 'Add photos' : isToday && evening ? "Add today's photos" : 'Add photos from this day'
  // A failed load takes the add tile away along with the photos. The line of words stands outside
  // that choice: progress comes first, then what was said last, which is coloured as a danger only
  // if it was bad and nothing is in progress.
  return (
    <View style={styles.block}>
      <SectionLabel text="Photos" />
      {strip.failed ? (
        <LoadError compact title="Couldn't load this day's photos" onRetry={strip.reload} />
      ) : (
        <ScrollView
          horizontal
          showsHorizontalScrollIndicator={hasMouse}
          style={styles.strip}
          contentContainerStyle={styles.tiles}
        >
          {photos.map((photo) => (
            <Tile key={photo.id} photo={photo} />
          ))}
          <AddTile label={label} short={photos.length > 0} busy={progress !== null} onPress={strip.add} />
        </ScrollView>
      )}
      {(progress || said) && (
        <Text
          aria-live="polite"
          style={face(look, 'medium', 13, {
            ...styles.words,
            color: !progress && said?.bad ? look.danger : look.inkSoft,
          })}
        >
          {progress ?? said?.text}
        </Text>
      )}
      {strip.showsNote && (
        <Text style={face(look, 'regular', 12.5, { ...styles.words, color: look.inkSoft })}>
          Only you can see these photos. Wendlow removes the location from JPEG photos before saving them.
        </Text>
      )}
    </View>
  )
}

/**
 * A link where `opening` gives a way to the memory, else a plain picture with the same label, so
 * that nothing looks pressable that leads nowhere. An empty caption counts as none.
 */
function Tile({ photo: { id, path, caption } }: { photo: DayPhotoRow }) {
  const open = opening(`/memory?id=${id}`)
  const label = caption ? `Photo: ${caption}` : 'Photo from this day'
  const image = <MemoryImage path={path} style={styles.tile} />
  return open ? (
    <PressableScale role="link" aria-label={label} onPress={open}>
      {image}
    </PressableScale>
  ) : (
    <View role="img" aria-label={label}>
      {image}
    </View>
  )
}

type AddProps = { label: string; short: boolean; busy: boolean; onPress: () => void }

/**
 * Beside photos it is a square of their size, and alone it is wide enough for the whole label.
 * While photos are being added it is disabled, so a second round can't be started from it.
 */
function AddTile({ label, short, busy, onPress }: AddProps) {
  const look = useNotebook()
  return (
    <PressableScale
      aria-label={label}
      aria-disabled={busy}
      disabled={busy}
      onPress={onPress}
      style={[styles.add, short ? styles.tile : styles.wide, { borderColor: look.lineStrong }, busy && styles.busy]}
    >
      <Icon name="images-outline" size={20} color={look.inkSoft} />
      <Text
        numberOfLines={2}
        style={face(look, 'semibold', short ? 12 : 13.5, { ...styles.label, color: look.inkSoft })}
      >
        {short ? 'Add' : label}
      </Text>
    </PressableScale>
  )
}

/**
 * The strip's margin of -18 and the padding of 18 in `tiles` belong together: the first tile lines
 * up with the heading, yet the tiles scroll out to the edges. `wide` must come after `add` where
 * they are combined, as its gap of 10 replaces the 4.
 */
const styles = StyleSheet.create({
  block: { marginBottom: 14 },
  words: { marginTop: 10, lineHeight: 18 },
  // The tiles run out of the page at its edges.
  strip: { marginHorizontal: -18 },
  tiles: { gap: 10, paddingHorizontal: 18 },
  tile: { width: 76, height: 76, borderRadius: 14 },
  add: { alignItems: 'center', justifyContent: 'center', gap: 4, borderWidth: 1.5, borderStyle: 'dashed' },
  wide: { flexDirection: 'row', gap: 10, minWidth: 76, minHeight: 60, paddingHorizontal: 18, borderRadius: 14 },
  label: { flexShrink: 1, lineHeight: 18 },
  busy: { opacity: 0.5 },
})
