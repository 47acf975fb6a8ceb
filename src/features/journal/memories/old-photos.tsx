/*
 * Shows small photos of one earlier day, and lets their owner hide a single photo or the whole
 * day. A press opens the day, a long press or the dots open a dialog. Both choices go through
 * `run`, which waits for the server and only then takes the photo or day out of the shown
 * memories. The parent owns those memories, and this component keeps only what is being hidden.
 */
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { type DialogButton, showDialog } from '@/platform/dialog'
import { tap, warn } from '@/ui/haptics'
import { Icon } from '@/ui/icon'
import { PressableScale } from '@/ui/motion/press'
import { Pressable } from '@/ui/pressable'
import { go } from '@/ui/screen-kit'
import { setHiddenFromResurface, skipDay } from '../photos/day-photos-store'
import { dayName } from '../photos/photo-rules'
import { MemoryImage } from '../photos/private-image'
import type { PhotoCandidate, PhotoEcho } from './echo-rules'
import type { Memories } from './memories-store'

const HOLD_MS = 350

type Props = {
  uid: string
  echo: PhotoEcho
  /** What the card says already of when it was. */
  known?: string
  /** Takes out what was just hidden. What comes in its place is loaded by itself. */
  change: (update: (shown: Memories) => Memories) => void
}

/** Some photos of an earlier day, and the ways to keep them from coming back. */
export function OldPhotos({ uid, echo, known, change }: Props) {
  const look = useNotebook()
  const { date, label, photos, total } = echo
  const day = dayName(date, true)

  /** What is being hidden: a photo, or the whole day. */
  const [hiding, setHiding] = useState<string | null>(null)

  // The write has started already when it arrives here as a promise. `what` is a photo's id or the
  // date, and the render compares it to dim one photo or the entire row. A rejected write counts
  // as a failed one, so the memories stay as they are and the dialog says why.
  const run = async (what: string, write: Promise<boolean>, failed: string, update: (shown: Memories) => Memories) => {
    setHiding(what)
    const isDone = await write.catch(() => false)
    setHiding(null)
    if (isDone) {
      tap()
      // The update is a function of what is shown at that moment, not of what was shown when the
      // press began.
      change(update)
    } else {
      warn()
      showDialog({ title: failed })
    }
  }
  // Writes to the photo's row in `day_photos`, so it is offered only for photos that come from
  // there.
  const hide = ({ id }: PhotoCandidate) =>
    run(id, setHiddenFromResurface(uid, id, true), "Couldn't hide it. Try again.", (shown) => withoutPhoto(shown, id))
  // The date stands for the whole row in `hiding`, and `withoutDay` then also takes the day's page
  // and lines off the card.
  const skip = () => run(date, skipDay(uid, date), "Couldn't do that. Try again.", (shown) => withoutDay(shown, date))

  // A long press passes its photo, the dots pass none. A photo from "day" gets both choices. One
  // from "diary" gets a message and can only be kept away with its whole day, and so can the
  // photos as a group.
  const askAbout = (photo?: PhotoCandidate) => {
    const buttons: DialogButton[] = [{ text: 'Cancel', style: 'cancel' }]
    if (photo?.from === 'day') buttons.push({ text: 'Hide this photo', onPress: () => hide(photo) })
    buttons.push({ text: "Don't show this day again", onPress: skip })
    const message = photo?.from === 'diary' ? 'This photo is on your page for that day.' : undefined
    showDialog({ title: day, message, buttons })
  }

  // A photo's key joins its origin and id, because a diary photo and a day photo are different
  // things that could share an id.
  return (
    <View>
      {label !== known && (
        <Text style={face(look, 'regular', 12.5, { ...styles.label, color: look.inkSoft })}>{label}</Text>
      )}
      <View style={[styles.row, hiding === date && styles.hiding]}>
        {photos.map((photo) => (
          <PressableScale
            key={photo.from + photo.id}
            accessibilityRole="imagebutton"
            aria-label={`Photo from ${day}`}
            delayLongPress={HOLD_MS}
            style={hiding === photo.id && styles.hiding}
            onLongPress={() => askAbout(photo)}
            onPress={() => {
              tap()
              go(`/day?date=${date}`)
            }}
          >
            <MemoryImage path={photo.path} from={photo.from} style={styles.image} />
          </PressableScale>
        ))}
        <View style={styles.beside}>
          <Text style={face(look, 'regular', 13, { ...styles.words, color: look.inkSoft })}>
            {total === 1 ? `A photo from ${day}` : `${total} photos from ${day}`}
          </Text>
          <Pressable role="button" aria-label="More for these photos" hitSlop={12} onPress={() => askAbout()}>
            <Icon name="ellipsis-horizontal" size={18} color={look.inkSoft} />
          </Pressable>
        </View>
      </View>
    </View>
  )
}

function withoutPhoto(shown: Memories, id: string): Memories {
  // Handing back the same object leaves the memories untouched when no photos are shown.
  if (!shown.photos) return shown
  const photos = shown.photos.photos.filter((photo) => photo.id !== id)
  // The total is counted down by itself, as it may be more than the photos shown: 3 shown of 5
  // become 2 of 4. When the last shown photo goes, the whole part becomes null, so no empty row is
  // left.
  return { ...shown, photos: photos.length > 0 ? { ...shown.photos, photos, total: shown.photos.total - 1 } : null }
}

/**
 * Page, photos and lines each carry their own date, so only those of the skipped day go.
 * Everything else in the memories passes through `rest`.
 */
const withoutDay = ({ page, photos, lines, ...rest }: Memories, date: string): Memories => ({
  ...rest,
  page: page?.date === date ? null : page,
  photos: photos?.date === date ? null : photos,
  lines: lines.filter((line) => line.date !== date),
})

const styles = StyleSheet.create({
  hiding: { opacity: 0.5 },
  label: { lineHeight: 17, marginBottom: 4 },
  row: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: 8 },
  // On a narrow phone it goes below the photos.
  beside: { flex: 1, minWidth: 120, flexDirection: 'row', alignItems: 'center', gap: 8 },
  image: { width: 40, height: 40, borderRadius: 10 },
  words: { flex: 1, marginLeft: 4, lineHeight: 18 },
})
