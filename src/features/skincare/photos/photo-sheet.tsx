import { useWindowDimensions } from 'react-native'
import { Sheet } from '@/ui/motion-kit'
import { QuietButton } from '@/ui/notebook-kit'
import { PrivatePicture } from '@/ui/private-picture'
import { SheetTitle, Soft, useAction } from '@/ui/screen-kit'
import { confirmAction } from '@/ui/states'
import { deletePhoto, skinPhotoFiles } from '../photos-store'
import type { SkinPhoto } from '../records'
import { areaLabel } from '../skin-words'
import { photoDate, photoName } from './photo-words'

/** One photo whole. */
export function PhotoSheet({ photo, onClose }: { photo: SkinPhoto | null; onClose: () => void }) {
  const { width, height } = useWindowDimensions()
  // Another photo may be open by the time that this one has gone.
  const action = useAction({ form: `skin photo ${photo?.id}`, shown: photo !== null })
  const close = () => {
    action.say(null)
    onClose()
  }
  const ask = (gone: SkinPhoto) =>
    confirmAction('Delete this photo?', "This can't be undone.", 'Delete', () => {
      void action.run('delete', () => deletePhoto(gone), { failed: "That didn't delete. Try again.", close: onClose })
    })
  return (
    <Sheet
      visible={photo !== null}
      onClose={close}
      error={action.error}
      foot={
        photo && (
          <QuietButton
            tone="danger"
            label={action.busy ? 'Deleting…' : 'Delete this photo'}
            disabled={action.busy !== null}
            onPress={() => ask(photo)}
          />
        )
      }
    >
      {photo && (
        <>
          <PrivatePicture
            path={photo.path}
            files={skinPhotoFiles.files}
            memoryOnly
            resizeMode="contain"
            label={photoName(photo)}
            style={{
              width: Math.min(width - 40, Math.max(160, Math.round(height * 0.55 * 0.75))),
              aspectRatio: 3 / 4,
              alignSelf: 'center',
              borderRadius: 14,
              overflow: 'hidden',
              marginBottom: 12,
            }}
          />
          <SheetTitle text={photoDate(photo)} />
          <Soft text={areaLabel(photo.area)} />
        </>
      )}
    </Sheet>
  )
}
