/*
 * Shows what a bot sent along, a photo as a picture and anything else as a file line, and opens it
 * on a press. Both go by the storage path, which `botFiles` signs. The shapes of measured photos
 * are kept outside the components, so a row drawn anew has the right height at once.
 */
import { useState } from 'react'
import { StyleSheet } from 'react-native'
import { fileNameFromUrl } from '@/core/files/file-urls'
import { FileLine } from '@/ui/chat/file-line'
import { openFile, openPhoto, useIsOpening } from '@/ui/chat/open-file'
import { Pressable } from '@/ui/pressable'
import { PrivatePicture } from '@/ui/private-picture'
import type { BotMedia } from '../records'
import { ratioOf } from './talk-rules'
import { botFiles } from './talk-store'

/**
 * `body` is read out as the photo's caption here; the row draws it.
 */
type Props = { media: BotMedia; body: string }

/** A bot's photo or file. A press opens it. */
export function Media({ media, body }: Props) {
  const isPhoto = media.kind === 'photo'
  // Only for show. A nameless file is opened under the name in its path instead.
  const name = media.name ?? 'File'
  const { path } = media
  const isOpening = useIsOpening(path)
  // Handed on uncalled, so that drawing a row signs nothing.
  const sign = () => botFiles.sign(path)
  return (
    <Pressable
      role="button"
      aria-label={
        isPhoto ? `Photo${body && `: ${body}`}. Tap to open` : `${name}. ${isOpening ? 'Opening…' : 'Tap to open'}`
      }
      onPress={() => void (isPhoto ? openPhoto(path, sign) : openFile(path, sign, media.name ?? fileNameFromUrl(path)))}
      // The bubble's own menu opens then, and letting go opens nothing.
      delayLongPress={300}
      onLongPress={() => {}}
    >
      {isPhoto ? (
        <Photo media={media} />
      ) : (
        <FileLine
          icon={media.mime === 'application/pdf' ? 'document-text-outline' : 'image-outline'}
          name={name}
          path={path}
          bytes={media.size}
        />
      )}
    </Pressable>
  )
}

/** Of photos whose bot didn't tell their size, by their path. */
const measured = new Map<string, number>()

function Photo({ media }: { media: BotMedia }) {
  const { path } = media
  // Only there to draw again; the ratio itself is read from the map.
  const [, setMeasured] = useState(0)
  // The first size counts and later ones are ignored. A zero side is turned away, as it would give
  // a ratio of 0 or infinity. A picture of 600 by 400 is kept as 1.5.
  const measure = ({ width, height }: { width: number; height: number }) => {
    if (measured.has(path) || !(width > 0 && height > 0)) return
    measured.set(path, width / height)
    setMeasured(width / height)
  }
  return (
    <PrivatePicture
      path={path}
      files={botFiles}
      onSize={measure}
      style={[styles.photo, { aspectRatio: ratioOf(media, measured.get(path)) }]}
    />
  )
}

const styles = StyleSheet.create({
  photo: { width: 232, maxWidth: '100%', borderRadius: 14, overflow: 'hidden' },
})
