/*
 * Shows a message's photo over the whole window. The caller decides whether it is open: a null
 * `photo` means closed, and a press or the system's request to close only calls `onClose`. The
 * last photo is remembered here, so the picture doesn't vanish while the window fades out. A photo
 * with a `uri` is drawn from the phone, one with a `path` through the chat's stored files.
 */
import { useIsFocused } from 'expo-router'
import { type ComponentRef, useRef, useState } from 'react'
import { StyleSheet, useWindowDimensions, View } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { chatMediaFiles } from '@/core/files/chat-media'
import { Icon } from '@/ui/icon'
import { LocalPicture } from '@/ui/local-picture'
import { OverWindow } from '@/ui/motion/over-window'
import { SheetManners } from '@/ui/motion/sheet-manners'
import { Pressable } from '@/ui/pressable'
import { PrivatePicture } from '@/ui/private-picture'
import type { Photo } from './message-photo'

type Props = { photo: Photo | null; onClose: () => void }

/** A message's photo as large as the screen. Any press closes it. */
export function PhotoViewer({ photo, onClose }: Props) {
  // Keeps the close button clear of a notch or status bar: an inset of 47 puts it at 59.
  const { top } = useSafeAreaInsets()
  const { width, height } = useWindowDimensions()
  const panel = useRef<ComponentRef<typeof View>>(null)
  // What was shown last stays while the window fades.
  const [last, setLast] = useState(photo)
  // Set while rendering, so React renders again before it shows anything, and the comparison ends
  // that after one round. Null is passed over: when `photo` goes from A to null, `shown` is still
  // A.
  if (photo && photo !== last) setLast(photo)
  const shown = photo ?? last
  // The picture's box, not its own size: in a window 800 high it is 656, and 'contain' fits the
  // whole photo inside without cropping.
  const size = { width, height: height * 0.82 }
  return (
    <OverWindow
      away={!useIsFocused()}
      visible={photo !== null}
      animationType="fade"
      onRequestClose={onClose}
      aria-label="Photo"
    >
      {photo && <SheetManners panel={panel} up onClose={onClose} />}
      <View ref={panel} tabIndex={-1} style={styles.window}>
        <Pressable aria-hidden tabIndex={-1} onPress={onClose} style={styles.middle}>
          {shown && 'uri' in shown && <LocalPicture uri={shown.uri} resizeMode="contain" label="Photo" style={size} />}
          {shown && 'path' in shown && (
            <PrivatePicture path={shown.path} files={chatMediaFiles} resizeMode="contain" label="Photo" style={size} />
          )}
        </Pressable>
        <Pressable role="button" aria-label="Close" onPress={onClose} style={[styles.close, { top: top + 12 }]}>
          <Icon name="close" size={22} color="#FFFFFF" />
        </Pressable>
      </View>
    </OverWindow>
  )
}

const styles = StyleSheet.create({
  window: { flex: 1, backgroundColor: 'rgba(0, 0, 0, 0.96)', outlineWidth: 0 },
  middle: { flex: 1, alignItems: 'center', justifyContent: 'center' },
  close: {
    position: 'absolute',
    right: 16,
    width: 40,
    height: 40,
    borderRadius: 20,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: 'rgba(255, 255, 255, 0.16)',
  },
})
