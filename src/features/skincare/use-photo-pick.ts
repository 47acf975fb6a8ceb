import { useEffect, useEffectEvent, useState } from 'react'
import { NOT_READ, type PickedPhoto } from '@/core/files/photo-store'
import { skinPhotoFiles } from './photos-store'

export type PhotoSource = 'camera' | 'library'

const NOT_OPENED = {
  camera: "Couldn't open the camera. Try again.",
  library: "Couldn't open your photos. Try again.",
}

export const CAMERA_REFUSED =
  'Wendlow needs camera permission to take a photo. You can still choose one from your photos.'

type Options = {
  /** Whatever a photo may have been taken for while Android closed the app behind the camera. */
  places: readonly string[]
  onPhoto: (photo: PickedPhoto, place: string, source: PhotoSource) => unknown
  /** Says why nothing opened; null takes the sentence away. */
  say: (problem: string | null) => void
}

/** Takes or chooses one photo of the skin or of a label. */
export function usePhotoPick({ places, onPhoto, say }: Options) {
  const [picking, setPicking] = useState(false)
  const [refused, setRefused] = useState(false)

  const bringBack = useEffectEvent(onPhoto)
  const all = places.join(' ')
  useEffect(() => {
    const look = async () => {
      for (const place of all.split(' ')) {
        const photo = await skinPhotoFiles.lost(place)
        if (photo) return bringBack(photo, place, 'camera')
      }
    }
    void look()
  }, [all])

  const pick = async (place: string, source: PhotoSource) => {
    if (picking) return
    say(null)
    setPicking(true)
    const photo = await skinPhotoFiles.pick(place, source).catch(() => say(NOT_OPENED[source]))
    setPicking(false)
    if (source === 'camera' && photo !== undefined) setRefused(photo === 'denied')
    if (photo === 'unreadable') say(NOT_READ)
    else if (photo && photo !== 'denied') await onPhoto(photo, place, source)
  }
  return { pick, picking, refused }
}
