import type { ComponentProps } from 'react'
import { forgetSignedPhoto, signJournalPhoto } from '@/core/files/signed-photos'
import { PrivatePicture } from '@/ui/private-picture'
import { forgetSignedDayPhoto, signDayPhoto } from './day-photos-store'

type Props = Omit<ComponentProps<typeof PrivatePicture>, 'files'>

const PAGE_PHOTOS = { sign: signJournalPhoto, forget: forgetSignedPhoto }
const DAY_PHOTOS = { sign: signDayPhoto, forget: forgetSignedDayPhoto }

/** A photo of a diary page. */
export const JournalImage = (props: Props) => <PrivatePicture {...props} files={PAGE_PHOTOS} />

/** A day's photo, or one of its diary page. */
export const MemoryImage = ({ from = 'day', ...props }: Props & { from?: 'day' | 'diary' }) => (
  <PrivatePicture {...props} files={from === 'diary' ? PAGE_PHOTOS : DAY_PHOTOS} />
)
