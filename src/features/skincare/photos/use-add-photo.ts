import { useEffect, useEffectEvent } from 'react'
import { useDraft } from '@/core/data/use-draft'
import { useToday } from '@/core/day/use-today'
import { photoDay } from '@/core/files/photo-day'
import type { PickedPhoto } from '@/core/files/photo-store'
import { fileExists } from '@/platform/files'
import { useAction } from '@/ui/screen-kit'
import { addPhoto, dropPhoto, PHOTO_LOST } from '../photos-store'
import { AREAS } from '../skin-words'
import { type PhotoSource, usePhotoPick } from '../use-photo-pick'

const NOT_SAVED = "That photo didn't save. Try again."

type Waiting = { photo: PickedPhoto; area: string; localDate: string; source: PhotoSource }
const NONE: { waiting: Waiting | null } = { waiting: null }

/**
 * Adds photos. What the app's camera took exists nowhere else: one that couldn't be saved is kept on the phone, with the id
 * under which it was sent, until it is stored or left out. One is being saved until the page shows it.
 */
export function useAddPhoto(uid: string, reload: () => Promise<unknown>) {
  const today = useToday()
  const key = `wendlow:skin:photo:draft:${uid}`
  const action = useAction({ form: key })
  const draft = useDraft(key, NONE, 'skin_photos', () => action.say(null))
  const { waiting } = draft.value
  const placeOf = (area: string) => `skin:photo:${uid}:${area}`

  const send = (one: Waiting) =>
    action.run(one.source, () => draft.save((_, id) => addPhoto(uid, { ...one, id })), {
      failed: { [PHOTO_LOST]: 'The photo could not be saved. Please try again.', otherwise: NOT_SAVED },
      after: reload,
    })

  const take = (photo: PickedPhoto, place: string, source: PhotoSource) => {
    const area = AREAS.find(({ key }) => placeOf(key) === place)?.key ?? 'other'
    const one = { photo, area, localDate: photoDay(photo.exif, today).localDate, source }
    draft.change({ waiting: one })
    // Another photo than one that still waited: it gets an id of its own.
    void draft.drop(NONE)
    return send(one)
  }
  const { pick, picking, refused } = usePhotoPick({
    places: AREAS.map(({ key }) => placeOf(key)),
    onPhoto: take,
    say: action.say,
  })

  const drop = () => {
    action.say(null)
    void draft.drop()
  }
  const leaveOut = () => {
    void dropPhoto(draft.idFor())
    drop()
  }
  // The phone may have cleared away what waited since an earlier visit.
  const forget = useEffectEvent(drop)
  const before = draft.restored ? waiting?.photo.uri : undefined
  useEffect(() => {
    if (before) void fileExists(before).then((exists) => exists || forget())
  }, [before])

  const busy = action.busy as PhotoSource | null
  return {
    pick: (area: string, source: PhotoSource) => void pick(placeOf(area), source),
    /** From where the photo came that is being saved. */
    busy,
    disabled: picking || busy !== null || !draft.ready,
    refused,
    error: action.error ?? (waiting && !busy ? NOT_SAVED : null),
    /** One that couldn't be saved. */
    unsaved: waiting && !busy ? { again: () => void send(waiting), leaveOut } : null,
  }
}
