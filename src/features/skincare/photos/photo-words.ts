import type { SkinPhoto } from '../records'
import { shortDate } from '../shelf-rules'
import { areaLabel } from '../skin-words'

/** "5 Mar 2026". */
export const photoDate = ({ localDate }: Pick<SkinPhoto, 'localDate'>): string =>
  `${shortDate(localDate)} ${localDate.slice(0, 4)}`

/** "5 Mar 2026, Left side". */
export const photoName = (photo: Pick<SkinPhoto, 'localDate' | 'area'>): string =>
  `${photoDate(photo)}, ${areaLabel(photo.area)}`
