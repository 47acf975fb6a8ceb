import { type ReactNode, useEffect, useState } from 'react'
import { ScrollView, StyleSheet, View } from 'react-native'
import { readableOf } from '@/core/files/photo-store'
import { useNotebook } from '@/core/look/notebook'
import { lostPhotos, type PickedPhoto, pickPhotos, takePhoto } from '@/platform/photos'
import { hasMouse } from '@/platform/pointer'
import { tap } from '@/ui/haptics'
import { Icon, type IconName } from '@/ui/icon'
import { LocalPicture } from '@/ui/local-picture'
import { PressableScale } from '@/ui/motion/press'
import { Pressable } from '@/ui/pressable'
import { useLeftNote } from '@/ui/screen/use-left-note'
import { ErrorLine, SectionLabel } from '@/ui/screen/words'
import { confirmAction, LoadError } from '@/ui/states'
import { JournalImage } from '../photos/private-image'
import { reloadPhotos, removePhoto } from './page-actions'
import type { PageEditor } from './page-editor'
import type { StoredPhoto } from './page-load'
import type { PageState } from './page-state'

const QUALITY = 0.85
const AT_ONCE = 6

/** The page's photos: those on the server, and new ones that go there with the next save. */
export function PhotoStrip({ page, state, disabled }: { page: PageEditor; state: PageState; disabled: boolean }) {
  const { photos, newPhotos, photosFailed, photoMessage } = state
  const count = photos.length + newPhotos.length
  const say = (message: string | null) => page.show({ photoMessage: message })
  const noteIfLeft = useLeftNote()
  const [going, setGoing] = useState<readonly string[]>([])
  const remove = async (photo: StoredPhoto) => {
    setGoing((ids) => [...ids, photo.id])
    const problem = await removePhoto(page, photo)
    setGoing((ids) => ids.filter((id) => id !== photo.id))
    if (problem) noteIfLeft(problem)
  }

  const place = `diary:${page.userId}:${page.date}`
  useEffect(() => {
    if (disabled) return
    void lostPhotos(place).then((lost) => addTo(page, lost))
  }, [disabled, place, page])

  async function take() {
    say(null)
    try {
      const photo = await takePhoto({ quality: QUALITY, place })
      if (photo === 'denied') return say("Wendlow can't use the camera. You can allow it in your phone's settings.")
      if (photo) await addTo(page, [photo])
    } catch {
      say("Couldn't open the camera. Try again.")
    }
  }

  async function pick() {
    say(null)
    try {
      await addTo(page, await pickPhotos({ limit: AT_ONCE, quality: QUALITY, place }))
    } catch {
      say("Couldn't open your photos. Try again.")
    }
  }

  return (
    <View>
      <SectionLabel text="Photos" right={count > 0 ? `${count} attached` : undefined} />
      {photosFailed && (
        <View style={styles.failed}>
          <LoadError compact title="Couldn't load this page's photos" onRetry={() => reloadPhotos(page)} />
        </View>
      )}
      <ScrollView
        horizontal
        showsHorizontalScrollIndicator={hasMouse}
        keyboardShouldPersistTaps="handled"
        style={styles.strip}
        contentContainerStyle={styles.row}
      >
        <AddTile icon="camera-outline" label="Take a photo" disabled={disabled} onPress={take} />
        <AddTile icon="images-outline" label="Add photos" disabled={disabled} onPress={pick} />
        {photos.map((photo) => (
          <Tile
            key={photo.id}
            disabled={disabled}
            going={going.includes(photo.id)}
            onRemove={() => askToRemove(() => remove(photo))}
          >
            <JournalImage path={photo.path} style={styles.picture} />
          </Tile>
        ))}
        {newPhotos.map((photo) => (
          <Tile key={photo.id} disabled={disabled} onRemove={() => askToRemove(() => page.dropNewPhoto(photo))}>
            <LocalPicture uri={photo.uri} style={styles.picture} />
          </Tile>
        ))}
      </ScrollView>
      <ErrorLine text={photoMessage} />
    </View>
  )
}

async function addTo(page: PageEditor, picked: PickedPhoto[]) {
  const { photos, told } = readableOf(picked)
  if (photos.length > 0) await page.addPhotos(photos.map(({ uri }) => uri))
  if (told) page.show({ photoMessage: told })
}

/** The cross is small, and a photo that was taken here is nowhere else. */
const askToRemove = (remove: () => unknown) =>
  confirmAction('Remove this photo?', 'It goes from this page for good.', 'Remove', remove)

type AddProps = { icon: IconName; label: string; disabled: boolean; onPress: () => void }

function AddTile({ icon, label, disabled, onPress }: AddProps) {
  const look = useNotebook()
  return (
    <PressableScale
      aria-label={label}
      disabled={disabled}
      onPress={() => {
        tap()
        onPress()
      }}
      style={[
        styles.picture,
        styles.add,
        { borderColor: look.lineStrong, backgroundColor: look.sheet },
        disabled && styles.off,
      ]}
    >
      <Icon name={icon} size={24} color={look.inkSoft} />
    </PressableScale>
  )
}

type TileProps = { disabled: boolean; going?: boolean; onRemove: () => void; children: ReactNode }

function Tile({ disabled, going = false, onRemove, children }: TileProps) {
  const look = useNotebook()
  return (
    <View style={going && styles.off}>
      {children}
      {!disabled && !going && (
        <Pressable role="button" aria-label="Remove photo" hitSlop={10} onPress={onRemove} style={styles.remove}>
          <View style={[styles.hole, { backgroundColor: look.sheet }]} />
          <Icon name="close-circle" size={24} color={look.danger} />
        </Pressable>
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  failed: { marginBottom: 12 },
  // Room for the crosses on the photos' corners, taken from the gap above.
  strip: { marginHorizontal: -18, marginTop: -6, flexGrow: 0 },
  row: { paddingHorizontal: 18, paddingVertical: 6, gap: 10 },
  picture: { width: 92, height: 92, borderRadius: 14 },
  add: { alignItems: 'center', justifyContent: 'center', borderWidth: 1 },
  off: { opacity: 0.5 },
  remove: { position: 'absolute', top: -6, right: -6, width: 24, height: 24 },
  // Behind the sign, whose cross is cut out.
  hole: { position: 'absolute', top: 5, left: 5, width: 14, height: 14, borderRadius: 7 },
})
