/*
 * Shows the photo of a product's label and lets the user add, replace or remove it. A picked photo
 * goes from `usePhotoPick` to `add`, which stores it and then hands the new path to the parent
 * through `onChange`. The card reads the path from `product`, so the picture changes when the
 * parent passes the new path back down. Adding and removing share one action, which also carries
 * the messages of the picker.
 */
import { useState } from 'react'
import { ActivityIndicator, StyleSheet, View } from 'react-native'
import Animated from 'react-native-reanimated'
import type { PickedPhoto } from '@/core/files/photo-store'
import { useNotebook } from '@/core/look/notebook'
import { tap } from '@/ui/haptics'
import { Icon } from '@/ui/icon'
import { rise } from '@/ui/motion-kit'
import { Card, QuietButton } from '@/ui/notebook-kit'
import { Pressable } from '@/ui/pressable'
import { PrivatePicture } from '@/ui/private-picture'
import { ErrorLine, LinkText, Soft, useAction } from '@/ui/screen-kit'
import { confirmAction } from '@/ui/states'
import { removeLabelPhoto, setLabelPhoto } from '../label-store'
import { skinPhotoFiles } from '../photos-store'
import type { SkinProduct } from '../records'
import { CAMERA_REFUSED, type PhotoSource, usePhotoPick } from '../use-photo-pick'

/**
 * Picked by the state in which the write ended; `remove` borrows the text for `gone`.
 */
const NOT_ADDED = {
  gone: 'This product is no longer on your shelf.',
  offline: 'The photo did not upload. Check your connection and try again.',
  otherwise: 'The photo could not be saved. Please try again.',
}

type Props = { uid: string; product: SkinProduct; onChange: (photoPath: string | null) => void }

/** A photo of the product's label, to spot it on the shelf. */
export function LabelCard({ uid, product, onChange }: Props) {
  const look = useNotebook()
  // Names the user and the product, so that a pick or a message for one product doesn't turn up on
  // another. The action and the picker have to use the same text.
  const place = `skin:label:${uid}:${product.id}`
  const action = useAction({ form: place })
  // Whether the choices are unfolded beneath an existing photo. Without a photo they are shown
  // whatever this says.
  const [open, setOpen] = useState(false)
  /** One that couldn't be saved. */
  const [unsaved, setUnsaved] = useState<PickedPhoto | null>(null)
  const { photoPath } = product

  // Serves both a fresh pick and "Try again", which passes the kept photo in once more.
  const add = (photo: PickedPhoto) => {
    // Filled by `write` and read by `after`, which is given no result of its own.
    let path: string | null = null
    // Kept before the upload starts, so that a failed one leaves the photo at hand and the user
    // needn't take it again. While the upload runs, `isBusy` hides the "Try again" link.
    setUnsaved(photo)
    const write = async () => {
      const stored = await setLabelPhoto(uid, product, photo)
      if (stored.state === 'ready') path = stored.value
      // The whole answer goes back, not just the path, because `run` needs its state to choose a
      // text from `failed`.
      return stored
    }
    return action.run('add', write, {
      failed: NOT_ADDED,
      // Folds the choices away and forgets the kept photo, which takes "Try again" off the card,
      // before the parent learns the new path.
      after: () => {
        setOpen(false)
        setUnsaved(null)
        onChange(path)
      },
    })
  }
  const { pick, picking, refused } = usePhotoPick({ places: [place], onPhoto: add, say: action.say })
  // Covers the time in the camera or library as well as both writes, so a second pick or a removal
  // can't start in between.
  const isBusy = picking || action.busy !== null
  // Gives back a handler for one source, so that both buttons share the same call.
  const choose = (source: PhotoSource) => () => void pick(place, source)

  // Nothing is written until the user confirms. Afterwards the parent gets null, `photoPath`
  // becomes empty and the card offers to add a photo again.
  const remove = () =>
    confirmAction('Remove this photo?', "This can't be undone.", 'Remove', () => {
      void action.run('remove', () => removeLabelPhoto(product), {
        failed: { gone: NOT_ADDED.gone, otherwise: 'The photo could not be removed. Please try again.' },
        after: () => {
          setOpen(false)
          onChange(null)
        },
      })
    })

  return (
    <Animated.View entering={rise(0)}>
      <Card style={styles.card}>
        {photoPath && (
          <View>
            <PrivatePicture
              path={photoPath}
              files={skinPhotoFiles.files}
              memoryOnly
              label="Photo of the label"
              style={styles.photo}
            />
            <Pressable
              role="button"
              aria-label="Replace photo"
              aria-expanded={open}
              disabled={isBusy}
              onPress={() => {
                tap()
                // An old error would otherwise stay in view beside the choices for a new try.
                action.say(null)
                setOpen(!open)
              }}
              style={[styles.replace, { backgroundColor: look.sheet, borderColor: look.line }]}
            >
              <Icon name="camera-outline" size={20} color={look.ink} />
            </Pressable>
          </View>
        )}
        {action.busy === 'add' ? (
          <View style={styles.saving}>
            <ActivityIndicator color={look.inkSoft} />
            <Soft text="Saving your photo…" />
          </View>
        ) : (
          (open || !photoPath) && (
            <View style={styles.choices}>
              <QuietButton
                label={photoPath ? 'Take a photo' : 'Add a photo of the label'}
                icon="camera-outline"
                disabled={isBusy}
                onPress={choose('camera')}
              />
              <LinkText
                label="Choose from your photos"
                disabled={isBusy}
                onPress={choose('library')}
                style={styles.link}
              />
            </View>
          )
        )}
        {photoPath ? (
          <LinkText
            tone="quiet"
            label={action.busy === 'remove' ? 'Removing…' : 'Remove photo'}
            disabled={isBusy}
            onPress={remove}
          />
        ) : (
          <Soft size={13} text="Only you can see it. It helps you spot this one on your shelf." />
        )}
        {refused && <Soft text={CAMERA_REFUSED} />}
        <ErrorLine text={action.error} />
        {unsaved && !isBusy && <LinkText icon="refresh" label="Try again" onPress={() => void add(unsaved)} />}
      </Card>
    </Animated.View>
  )
}

const styles = StyleSheet.create({
  card: { gap: 12 },
  photo: { height: 190, borderRadius: 14, overflow: 'hidden' },
  replace: {
    position: 'absolute',
    right: 10,
    bottom: 10,
    width: 44,
    height: 44,
    alignItems: 'center',
    justifyContent: 'center',
    borderWidth: 1,
    borderRadius: 22,
  },
  saving: { flexDirection: 'row', alignItems: 'center', gap: 10 },
  link: { alignSelf: 'center' },
  choices: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: 14 },
})
