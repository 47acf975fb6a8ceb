import { useEffect, useEffectEvent, useState } from 'react'
import { StyleSheet, useWindowDimensions, View } from 'react-native'
import Animated from 'react-native-reanimated'
import { forgetKeptPhoto, keepPhotoForLater } from '@/core/files/kept-photos'
import { NOT_READ, type PickedPhoto } from '@/core/files/photo-store'
import { tap, warn } from '@/ui/haptics'
import { rise, Sheet } from '@/ui/motion-kit'
import { Card, CardHead, QuietButton } from '@/ui/notebook-kit'
import { Pressable } from '@/ui/pressable'
import { PrivatePicture } from '@/ui/private-picture'
import { type Action, ErrorLine, LinkText, Soft } from '@/ui/screen-kit'
import { confirmAction } from '@/ui/states'
import { addReceipt, receiptPhotos, removeReceipt } from '../entries-store'
import type { MoneyEntryRecord } from '../records'
import type { EntryFormState } from './use-entry-form'

type Props = {
  uid: string
  entry: MoneyEntryRecord
  /** The photo until it is attached. */
  unsaved: EntryFormState['receipt']
  /** The screen's own: nothing else is written meanwhile. */
  action: Action
  onReload: () => Promise<void>
}

const ONLY_YOU = 'Only you can see this photo.'
const NOT_ALLOWED = 'Wendlow needs camera permission to take a photo. You can still choose one from your photos.'
const NOT_OPENED = {
  camera: "Couldn't open the camera. Try again.",
  library: "Couldn't open your photos. Try again.",
}
const NOT_STORED =
  "The receipt couldn't be saved. If this keeps happening, receipts may not be ready on your account yet."
const NOT_ATTACHED = "The receipt couldn't be attached. Try again."

/** The receipt of an entry: a photo for nobody else's eyes. */
export function ReceiptCard({ uid, entry, unsaved, action, onReload }: Props) {
  const [replacing, setReplacing] = useState(false)
  const [refused, setRefused] = useState(false)
  const [open, setOpen] = useState(false)
  const [unloaded, setUnloaded] = useState<string | null>(null)
  const place = `money:${uid}:${entry.id}`
  const path = entry.receiptPath
  const busy = action.busy !== null
  const uploading = action.busy === 'receipt'
  const waiting = busy ? null : unsaved.value.photo
  const error = action.errorAt?.includes('receipt') ? action.error : null

  const attach = async (picked: PickedPhoto) => {
    const before = unsaved.value.photo?.uri
    const send = async () => {
      // A browser forgets the picked file with its page, and a phone when it needs room.
      const photo = { ...picked, uri: await keepPhotoForLater(uid, picked.uri) }
      unsaved.change({ photo })
      if (before && before !== photo.uri) void forgetKeptPhoto(before)
      const { outcome, ok } = await unsaved.save(async () => {
        const outcome = await addReceipt(uid, entry, photo)
        return { outcome, ok: 'path' in outcome || 'gone' in outcome }
      })
      if (ok) void forgetKeptPhoto(photo.uri)
      if ('path' in outcome) return null
      if ('gone' in outcome) return NOT_READ
      return 'offline' in outcome || outcome.message ? NOT_ATTACHED : NOT_STORED
    }
    const done = await action.run('receipt', send, { close: () => setReplacing(false) })
    // Its row may name the new one all the same.
    if (!done) await onReload()
  }

  const pick = async (source: 'camera' | 'library') => {
    action.say(null)
    const photo = await receiptPhotos.pick(place, source).catch(() => 'failed' as const)
    if (photo === 'failed' || photo === 'unreadable') {
      warn()
      action.say(photo === 'failed' ? NOT_OPENED[source] : NOT_READ, 'receipt')
      return
    }
    if (source === 'camera') setRefused(photo === 'denied')
    if (photo && photo !== 'denied') await attach(photo)
  }

  // Android may have closed the app behind the camera.
  const bringBack = useEffectEvent(attach)
  useEffect(() => {
    void receiptPhotos.lost(place).then((photo) => photo && bringBack(photo))
  }, [place])

  const leaveOut = ({ uri }: PickedPhoto) => {
    action.say(null)
    void unsaved.drop()
    void forgetKeptPhoto(uri)
  }

  const remove = () =>
    confirmAction('Remove this receipt?', 'The photo is deleted. The entry stays.', 'Remove', () => {
      void action.run('remove receipt', () => removeReceipt(entry), {
        failed: "Couldn't remove it. Try again.",
        close: () => {
          setOpen(false)
          setReplacing(false)
        },
      })
    })

  return (
    <Animated.View entering={rise(3)}>
      <Card>
        <CardHead title="Receipt" />
        <Soft size={13} text={ONLY_YOU} />
        {path && unloaded === path && (
          <View style={styles.unloaded}>
            <Soft text="The receipt didn't load this time." />
            <LinkText
              label="Try again"
              onPress={() => {
                receiptPhotos.files.forget(path)
                setUnloaded(null)
              }}
            />
          </View>
        )}
        {path && (
          <View style={styles.row}>
            {unloaded !== path && (
              <Pressable
                role="button"
                aria-label="Open the receipt"
                onPress={() => {
                  tap()
                  setOpen(true)
                }}
              >
                <PrivatePicture
                  memoryOnly
                  path={path}
                  files={receiptPhotos.files}
                  onFailed={() => setUnloaded(path)}
                  style={styles.picture}
                />
              </Pressable>
            )}
            {!uploading && (
              <View style={styles.buttons}>
                <QuietButton label="Replace" disabled={busy} onPress={() => setReplacing(!replacing)} />
                <QuietButton
                  tone="danger"
                  label={action.busy === 'remove receipt' ? 'Removing…' : 'Remove'}
                  disabled={busy}
                  onPress={remove}
                />
              </View>
            )}
          </View>
        )}
        {(!path || replacing) && !uploading && (
          <View style={[styles.buttons, styles.next]}>
            <QuietButton
              label="Take a photo"
              icon="camera-outline"
              disabled={busy}
              onPress={() => void pick('camera')}
            />
            <QuietButton
              label="Choose a photo"
              icon="image-outline"
              disabled={busy}
              onPress={() => void pick('library')}
            />
            {path && (
              <LinkText tone="quiet" label="Keep this one" onPress={() => setReplacing(false)} style={styles.beside} />
            )}
          </View>
        )}
        {uploading && <Soft text="Saving the receipt…" style={styles.next} />}
        {refused && <Soft size={13} text={NOT_ALLOWED} style={styles.next} />}
        <ErrorLine text={error ?? (waiting && NOT_ATTACHED)} />
        {waiting && (
          <View style={[styles.buttons, styles.next]}>
            <LinkText icon="refresh" label="Try again" onPress={() => void attach(waiting)} />
            <LinkText tone="quiet" label="Leave this photo out" onPress={() => leaveOut(waiting)} />
          </View>
        )}
      </Card>
      <Sheet visible={open && path !== null} onClose={() => setOpen(false)} label="Receipt photo">
        {path && <Large path={path} />}
      </Sheet>
    </Animated.View>
  )
}

function Large({ path }: { path: string }) {
  const { width, height } = useWindowDimensions()
  const size = { width: Math.max(160, Math.min(width - 40, 520)), height: Math.max(220, Math.round(height * 0.6)) }
  return (
    <View style={styles.large}>
      <PrivatePicture
        memoryOnly
        path={path}
        files={receiptPhotos.files}
        resizeMode="contain"
        label="Receipt photo"
        style={size}
      />
      <Soft size={13} text={ONLY_YOU} />
    </View>
  )
}

const styles = StyleSheet.create({
  beside: { alignSelf: 'center' },
  unloaded: { gap: 8, marginTop: 12 },
  row: { flexDirection: 'row', alignItems: 'center', gap: 14, marginTop: 12 },
  picture: { width: 84, height: 104, borderRadius: 12 },
  buttons: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: 10, flexShrink: 1 },
  next: { marginTop: 12 },
  large: { alignItems: 'center', gap: 12 },
})
