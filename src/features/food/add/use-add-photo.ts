import { useEffect, useEffectEvent } from 'react'
import { NOT_READ } from '@/core/files/photo-store'
import { showDialog } from '@/platform/dialog'
import { fileExists } from '@/platform/files'
import { lostFoodPhoto, type PickedPhoto, pickFoodPhoto } from '../photo-store'
import type { AddFormState } from './use-add-form'

const NOT_ALLOWED = "Wendlow needs the camera for this. You can allow it in your phone's settings."
const NOT_OPENED = {
  camera: "Couldn't open the camera. Try again.",
  library: "Couldn't open your photos. Try again.",
}

/** The photo of what was eaten: taken, chosen, or found again after Android closed the app behind the camera. */
export function useAddPhoto(uid: string, { form, meal, restored, change, say }: AddFormState) {
  const attach = (photo: PickedPhoto | null) => change({ photo })

  const bringBack = useEffectEvent(attach)
  useEffect(() => {
    void lostFoodPhoto(uid).then((photo) => photo && bringBack(photo))
  }, [uid])

  const before = restored ? form.photo?.uri : undefined
  useEffect(() => {
    if (before) void fileExists(before).then((exists) => exists || bringBack(null))
  }, [before])

  const go = async (source: 'camera' | 'library') => {
    // Whoever comes back after the app was closed opens the sheet anew, perhaps at another hour.
    change({ meal })
    try {
      const photo = await pickFoodPhoto(uid, source)
      if (photo === 'denied') say(NOT_ALLOWED)
      else if (photo === 'unreadable') say(NOT_READ)
      else if (photo) attach(photo)
    } catch {
      say(NOT_OPENED[source])
    }
  }
  const choose = () =>
    showDialog({
      title: 'Add a photo',
      message: 'Only you can see it.',
      buttons: [
        { text: 'Take a photo', onPress: () => void go('camera') },
        { text: 'Choose one', onPress: () => void go('library') },
        { text: 'Not now', style: 'cancel' },
      ],
    })
  return { choose, remove: () => attach(null) }
}
